/** A step of an affair, assigned to one person. */
export interface Task {
  id: string
  /** Id of the to-do message for this task. */
  message: string
  step: string
  /** Id of the assignee's membership. */
  membership: string
  /** "gone": not needed any more, because another assignee was faster, or the affair was sent back or ended. */
  state: 'open' | 'done' | 'gone'
  received: string
  completed?: string
  /** Id of the task that led to this one. */
  from?: string
}

export interface Reply {
  id: string
  /** Id of the reply that it responds to, if any. */
  parent: string
  sender: string
  receiver: string
  message: string
  at: string
}
export type Act = 'start' | 'submit' | 'approve' | 'read' | 'back' | 'refuse' | 'revoke' | 'transfer' | 'recall'
export interface Opinion {
  id: string
  task: string
  membership: string
  step: string
  act: Act
  text: string
  at: string
  replies: Reply[]
}
export interface Attachment {
  file: string
  membership: string
  at: string
}

/** A workflow instance, started on a record of a form. */
export interface Affair {
  id: string
  unit: string
  flow: string
  record: string
  state: 'running' | 'done' | 'stopped'
  /** 1 normal, 2 important, 3 urgent. */
  level: number
  starter: string
  created: string
  changed: string
  /** In the order of assignment. */
  tasks: Task[]
  /** The newest first. */
  opinions: Opinion[]
  files: Attachment[]
  /** The branches that were taken. */
  branches: string[]
}
