/** Somebody's turn at a step. */
export interface Task {
  id: string
  /** The message that told its holder of it. */
  message: string
  step: string
  /** An identity in the enterprise. */
  membership: string
  /** "gone": somebody else was faster, or the affair went another way. */
  state: 'open' | 'done' | 'gone'
  received: string
  completed?: string
  /** The task that handed over to it. */
  from?: string
}

export interface Reply {
  id: string
  /** The reply that it answers. */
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

/** A process that somebody started on a record of a form. */
export interface Affair {
  id: string
  unit: string
  flow: string
  record: string
  state: 'running' | 'done' | 'stopped'
  /** 1 as usual, 2 important, 3 urgent. */
  level: number
  starter: string
  created: string
  changed: string
  /** In the order in which people got them. */
  tasks: Task[]
  /** The newest first. */
  opinions: Opinion[]
  files: Attachment[]
  /** The branches that were taken. */
  branches: string[]
}
