/** An enterprise. `uniqueCode` is the `systemid` in its requests. */
export interface Unit {
  id: string
  uniqueCode: string
  name: string
  logo: string
  disabled: boolean
}

export interface Person {
  id: string
  /** The main identity; in an enterprise the person has a `Membership`. */
  identityId: string
  accountId: string
  name: string
  phone: string
  password: string
  logo: string
  /** 0 verified, -1 under review, 1 not verified. */
  authState: 0 | -1 | 1
  idNumber: string
  sex: 0 | 1
  /** The account was closed by its owner. */
  closed?: boolean
}

export interface Department {
  id: string
  unit: string
  name: string
  parent?: string
}

export interface Post {
  id: string
  unit: string
  department: string
  name: string
}
/** A person's membership in an enterprise; its id is the person's identity there. */
export interface Membership {
  id: string
  person: string
  unit: string
  department: string
  post: string
  roles: Role[]
}

export type Role = '管理员' | '主管' | '员工'
/** A partner of an enterprise: "客户", "供应商" … */
export interface Relation {
  unit: string
  partner: string
  kind: string
}
