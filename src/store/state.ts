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
 * All keys of the store with their initial values. Prefixes: `vIm` and `vIM` chat, `vt` outsourced manufacturing, `vW` waste-oil
 * collection, `vm` market.
 */
export const createState = () => ({
  vUserInfo: { accountName: '' } as AccountInfo,
  /** The login token; empty without a login. */
  vJWT: '' as string | null | undefined,
  vJSESSIONID: '' as string | null | undefined,
  /** The encrypted credential for biometric login of each phone number. */
  vEnrolledUsers: {} as Fields,
  vSoterMode: {} as Fields,

  vUnits: [] as UnitRecord[],
  vCurrentUnit: {} as Partial<UnitRecord>,
  /** The enterprise that was last selected, by phone number. */
  vUserUnitSelectedList: {} as Record<string, Partial<UnitRecord>>,
  /** The selected identity, by phone number, enterprise and service. */
  vIdentity4Service: {} as Fields,
  vServiceCatalogue: [] as { name: string; id: string }[],
  vSettledTipChecked: false,

  vMode: 'default' as DisplayMode,
  vTabBarData: appTabs('default', false) as TabBarItem[],
  vCurrentTabBar: 0,
  vCachedGets: {} as Record<string, GetCacheEntry>,
  vFileDownloading: [] as FileDownload[],
  /** The duration of a slow launch, in seconds. */
  vNoobPhone: false as number | false,
  vQDdebugging: null as unknown,

  /** A page with the portal is visible. */
  vAddIndexListening: false,
  /** What the portal has to reload: "all", "sort" or the id of a plate. */
  vUpdatePortalData: '' as string,
  /** Empty until they have loaded. */
  vAggregationMsg: {} as Partial<AffairCounts>,
  /** Not used. */
  affairFormData: '123' as unknown,

  vSigVo: {} as { userSig?: string; appId?: string | number },
  /** What the app's own chat still has to do. */
  vInAppImAction: '' as '' | 'login' | 'logout',
  /** The chat host's version. */
  vVersion: null as string | null,
  /** The last message of the chat host, as JSON text. */
  vImAppToUniData: '',
  vImUniToAppData: {} as Partial<ImBridgeMessage>,
  vImCacheParams: '',
  /** A new value makes the chat tab open the chats in the chat host. */
  vImCallApp: '' as unknown,
  /** The chat tab has been opened. */
  vImRootOnload: false,
  vIMContacts: {} as Fields,
  /** The addresses of saved chat files, by message id. */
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
