import type { RescueRole } from '@/components/rescue/roles'
import { customerSide } from '@/utils/models'
import type {
  AccountInfo,
  AffairCounts,
  DisplayMode,
  FileDownload,
  GetCacheEntry,
  ImBridgeMessage,
  ModelTab,
  TabBarItem,
  UnitRecord,
} from './records'
import { appTabs } from './tabs'

type Fields = Record<string, any>

/**
 * Every key of the store with its start value. `vIm` and `vIM` begin those of the chat, `vt` of outsourced manufacturing, `vW` of waste-oil
 * collection, `vm` of the market.
 */
export const createState = () => ({
  vUserInfo: { accountName: '' } as AccountInfo,
  /** The login token; empty or none when nobody is logged in. */
  vJWT: '' as string | null | undefined,
  vJSESSIONID: '' as string | null | undefined,
  /** The encrypted credential for biometric login of each phone number. */
  vEnrolledUsers: {} as Fields,
  vSoterMode: {} as Fields,

  vUnits: [] as UnitRecord[],
  vCurrentUnit: {} as Partial<UnitRecord>,
  /** The unit last chosen under each phone number. */
  vUserUnitSelectedList: {} as Record<string, Partial<UnitRecord>>,
  /** The identity chosen by phone number, unit and service. */
  vIdentity4Service: {} as Fields,
  vServiceCatalogue: [] as { name: string; id: string }[],
  vSettledTipChecked: false,

  vMode: 'default' as DisplayMode,
  vTabBarData: appTabs('default', false) as TabBarItem[],
  vCurrentTabBar: 0,
  vCachedGets: {} as Record<string, GetCacheEntry>,
  vFileDownloading: [] as FileDownload[],
  /** The seconds that a slow launch took. */
  vNoobPhone: false as number | false,
  vQDdebugging: null as unknown,

  /** A home page is shown. */
  vAddIndexListening: false,
  /** "all", "sort" or the id of a plate. */
  vUpdatePortalData: '' as string,
  /** Empty until they are known. */
  vAggregationMsg: {} as Partial<AffairCounts>,
  /** A new value asks the affair form to save its draft. */
  affairFormData: '123' as unknown,

  vSigVo: {} as { userSig?: string; appId?: string | number },
  /** What the app's own chat has still to do. */
  vInAppImAction: '' as '' | 'login' | 'logout',
  /** The chat host's version. */
  vVersion: null as string | null,
  /** The last message of the chat host, as JSON text. */
  vImAppToUniData: '',
  vImUniToAppData: {} as Partial<ImBridgeMessage>,
  vImCacheParams: '',
  /** Changes when the chat tab has to tell its tab again. */
  vImCallApp: '' as unknown,
  /** The chat tab has loaded. */
  vImRootOnload: false,
  vIMContacts: {} as Fields,
  /** Where the files of chat messages lie on the device. */
  vIMFileMapping: {} as Record<string, string>,

  vtEnterpriseInfoState: '' as '' | (TradingEnterprise & { systemid?: string }),
  vtCurrentEcId: customerSide as string,
  vtTabbar: [] as ModelTab[],
  vtCurrentTabbar: 0,
  vtCurrentRoleMenu: [] as string[],

  vWCurrentEcId: '' as string,
  vWRoleList: [] as { name: string; id?: string }[],
  vWUserLatLng: {} as Fields,
  vWCurrentTabbar: 1,

  vShowMarket: false as boolean | undefined,
  vmCity: {} as Fields,
  vmHistorySearch: {} as Fields,
  vmMarketResourceType: [] as Fields[],

  vRscueModelRole: {} as Partial<RescueRole>,
})

export type State = ReturnType<typeof createState>

/** The enterprise record of the user's side in the trading model. */
export interface TradingEnterprise {
  id: string
  enterpriseId: string
  enterpriseType: string
  name: string
  enterpriseAddressAdminId?: string
}
