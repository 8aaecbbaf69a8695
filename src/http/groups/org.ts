import { asList, asRecord, type EndpointGroup } from '../endpoints'
import type { EnumPair } from './others'

/** An enterprise of the user; requests send its `uniqueCode` as `systemid`. */
export interface UnitRecord {
  id: string
  uniqueCode: string
  name: string
  mainDepName: string
  mainPostName: string
  /** The user's identity in this enterprise. */
  mainIdentityId: string
  mainIdentityName: string
  disabled: boolean
  /** The address of the logo, added by the app. */
  src?: string
}

export interface PersonRecord {
  id: string
  identityId: string
  name: string
  phone: string
  /** A file id. */
  logoResource: string
  /** 0 verified, -1 under review, anything else not verified. */
  authState: EnumPair<number>
  uniqueCode: string
  licenseType: EnumPair
  sex: EnumPair<number>
}

export interface AccountInfo {
  accountId?: string
  /** Empty without a login. */
  accountName: string
  /** "webview" after a login by a link. */
  visiteMode?: string
  attributes?: {
    JWT: string
    JSESSIONID: string
    phone: string
    name: string
    mainIdentityId: string
    mainIdentity: { orgPerson: PersonRecord }
  }
}

/** The signature for the login to the chat service. */
export interface SigVo {
  userSig: string
  appId: string
}

export interface LoginResponse {
  accountInfoVo: AccountInfo
  myUnitList: UnitRecord[]
  sigVo: SigVo
}

/** What has changed since the last heartbeat; unchanged parts are missing. */
export interface HeartbeatResponse {
  sessionId: string
  /** "PERSON" when only the person changed. */
  org?: string
  branchCenter?: 'WORK' | 'EDUCATION' | 'ADDRESS'
  appCenter?: 'SUBSCRIBE'
  entrust?: 'ENTRUST'
}

/** An organisation found by its name. */
export interface FoundUnit {
  id: string
  uniqueCode: string
  name: string
  disabled: boolean
}

export interface RegionRecord {
  id: string
  name: string
  adCode: string
}

/** A node of the tree of departments, posts or organisations, which the server sends as a flat list. */
export interface OrgTreeNode {
  id: string
  name: string
  /** Missing at the top. */
  parentId?: string
  unitId: string
  uniqueCode: string
  structType: { key: 'RootStruct' | 'VirtualStruct' | 'SolidStruct' }
  structSubtype: { key: string }
  /** How many members it has. */
  num: number
  orgName: string
}

/** A person's identity in an organisation. */
export interface IdentityRecord {
  id: string
  personId: string
  name: string
  orgName: string
  departmentIds: string[]
  departments: Record<string, { name: string }>
  postIds: string[]
  posts: Record<string, { name: string }>
}

/** One of the user's identities, to choose one for a service. */
export interface UserIdentity {
  id: string
  mainIdentityId: string
  /** Missing for the personal identity. */
  uniqueCode?: string
  name: string
  unitIdentityType: string
  mainPostName: string
  mainDepName: string
}

/** The user's application to register an enterprise. */
export interface SettlementRecord {
  state: '' | 'APPROVALING' | 'UNPASS' | 'PASS'
  /** Why it was refused. */
  replay: string
}

/** The text in a photo of a document; dates have eight digits. */
export type RecognisedText = Partial<Record<'name' | 'num' | 'sex' | 'birth' | 'issue' | 'startDate' | 'endDate' | 'regNum', string>>

export interface OrgResponses {
  ocrGetInfo: RecognisedText
  getDepartments: string[]
  authinfo: AccountInfo
  getUserMainIdentities: UserIdentity[]
  'person.getPersonInfo': PersonRecord
  'person.checkPhone': boolean
  login: LoginResponse
  getRegionTop: RegionRecord
  getRegionList: RegionRecord[]
  getOrgPersonById: PersonRecord | null
  searchUnits: { records: FoundUnit[]; current: number; pages: number }
  'person.getIdentityInfo': IdentityRecord[]
  getFlowPersons: IdentityRecord[]
  getRecents: (string | { type: string; sourceId: string })[]
  getPersonLitByUnit: { records: IdentityRecord[] }
  getPersonLitByStructId: { records: IdentityRecord[] }
  heartbeatOrg: HeartbeatResponse | null
  'person.getUnits': UnitRecord[]
  authJWT: AccountInfo
}

export const org = {
  gets: [
    ['auth', '/auth'],
    ['login', '/aggregation/mobile_auth'],
    ['logout', '/invalid'],
    ['authinfo', '/authinfo'],
    asList(['getUnits', '/bcenterorg/orgidentities/{0}/myunits', 'person', { version: 'v2' }]),
    ['searchUnits', '/bcenterorg/orgunits/searchlist'],
    asList(['getRecents', '/bizComponentRecent/bizComponentRecents/']),
    ['getDepTree', '/enterpriseorg/org/orgunits/{0}/dept_tree/no_permission'],
    ['getPostTree', '/enterpriseorg/org/orgunits/{0}/post_tree/no_permission'],
    ['getUnitTree', '/enterpriseorg/org/orgunits/{0}/mapped_unit/no_permission'],
    ['orgLogo', '/org/orgunits/{0}/logo'],
    ['getPersonLitByUnit', '/enterpriseorg/org/orgidentities/list_condition_unitId/no_permission'],
    ['getPersonLitByStructId', '/enterpriseorg/org/orgidentities/list_condition_structId'],
    asList(['getFlowPersons', '/bpm/run_ext/bpmRun/def_{0}/{1}/players']),
    ['getIdentityInfo', '/org/identity/{0}/identity_info', 'person'],
    ['getPersonAvatar', '/org/orgidentities/{0}/logo', 'person'],
    asRecord(['getPersonInfo', '/org/orgidentities/{0}/person_info', 'person']),
    asList(['getDepartments', '/org/orgdepartment/{0}/orgdepartment_info']),
    asList(['getUserMainIdentities', '/bcenterorg/orgidentities/my/all_identity_info/?version=v2']),
    ['getOrgPersonById', '/org/orgidentities/{0}/person_info'],
    ['getByPhone', '/rootorg/orgidentities/persons/{0}', 'person', { version: 'v2' }],
    ['checkPhone', '/rootorg/orgidentities/person_check/{0}', 'person', { version: 'v2' }],
    ['settled', '/enterprise_affair/affair/biz_service_outer_role_entry'],
    ['getRegionTop', '/administrativeRegion/getTop'],
    asList(['getRegionList', '/administrativeRegion/getList']),
  ],
  posts: [
    ['saveRecentUse', '/bizComponentRecent/bizComponentRecents/'],
    ['orgRelation', '/bcenterorg/orgunits/{0}/apply_relation'],
    ['orgJoin', '/bcenterorg/orgunits/{0}/applyjoin'],
    ['updateAuthinfo', '/bcenterorg/org/orgidentities/{0}/person_info'],
    ['register', '/bcenterorg/orgidentities/fastregister'],
    ['registerAndLogin', '/bcenterorg/orgidentities/fastregister_login'],
    ['resetPsw', '/account/sst_10000_retrieve'],
    ['closeAccount', '/bcenterorg/org/orgidentities/blocking'],
    ['updatePhone', '/bcenterorg/org/orgidentities/phone_info'],
    ['validateCredentials', '/valid_credentials'],
    ['authentication', '/bcenterorg/org/orgidentities/{0}/authentication'],
    ['ocrGetInfo', '/ocr/recognitionImg4Biz'],
    ['interaction', '/org/orgunits/join', 'approval'],
    ['outerResource', '/enterpriseorg/org/orgunits/relation', 'approval'],
    ['orgRelationOrg', '/enterpriseorg/org/orgunits/org_relation', 'approval'],
    ['enterpriseSettlement', '/bcenterorg/orgunits/fastregister'],
    ['enterpriseSettlementV', '/bcenterorg/orgunits/fastregister/v20240118'],
    ['saveAddress', '/bcenterorg/org/persons/commonaddress/', 'person'],
    ['updateAddress', '/bcenterorg/org/persons/commonaddress/{0}/info', 'person'],
    ['deleteAddress', '/bcenterorg/org/persons/commonaddress/{0}/', 'person'],
    ['saveWork', '/bcenterorg/org/persons/common_work_experiences/', 'person'],
    ['updateWork', '/bcenterorg/org/persons/common_work_experiences/{0}/info', 'person'],
    ['deleteWork', '/bcenterorg/org/persons/common_work_experiences/{0}', 'person'],
    ['saveEducation', '/bcenterorg/org/persons/common_education_experiences/', 'person'],
    ['updateEducation', '/bcenterorg/org/persons/common_education_experiences/{0}/info', 'person'],
    ['deleteEducation', '/bcenterorg/org/persons/common_education_experiences/{0}', 'person'],
    ['heartbeatOrg', '/heartBeat/getTheLatestChanges'],
    ['authJWT', '/auth'],
    ['fastregisterState', '/bcenterorg/orgunits/fastregisterState'],
  ],
} as const satisfies EndpointGroup
