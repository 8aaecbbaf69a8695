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

/** Every key of the store with its start value. */
export const createState = () => ({
  vUserInfo: { accountName: '' } as AccountInfo,
  /** The login token; empty or none when nobody is logged in. */
  vJWT: '' as string | null | undefined,
  vJSESSIONID: '' as string | null | undefined,
  vUnits: [] as UnitRecord[],
  vSigVo: {} as { userSig?: string; appId?: string | number },
  vCurrentUnit: {} as Partial<UnitRecord>,
  /** The unit last chosen under each phone number. */
  vUserUnitSelectedList: {} as Record<string, Partial<UnitRecord>>,
  /** Empty until they are known. */
  vAggregationMsg: {} as Partial<AffairCounts>,
  vMode: 'default' as DisplayMode,
  vTabBarData: appTabs('default', false) as TabBarItem[],
  /** The encrypted credential for biometric login of each phone number. */
  vEnrolledUsers: {} as Fields,
  vSoterMode: {} as Fields,
  vCachedGets: {} as Record<string, GetCacheEntry>,
  vQDdebugging: null as unknown,
  /** The identity chosen by phone number, unit and service. */
  vIdentity4Service: {} as Fields,
  vIMContacts: {} as Fields,
  vRscueModelRole: {} as Partial<RescueRole>,
  /** The chat host's version. */
  vVersion: null as string | null,
  /** The seconds that a slow launch took. */
  vNoobPhone: false as number | false,
  /** The last message of the chat host, as JSON text. */
  vImAppToUniData: '',
  vImUniToAppData: {} as Partial<ImBridgeMessage>,
  vImCacheParams: '',
  /** Changes when the chat tab has to tell its tab again. */
  vImCallApp: '' as unknown,
  vFileDownloading: [] as FileDownload[],
  vCurrentTabBar: 0,
  /** A new value asks the affair form to save its draft. */
  affairFormData: '123' as unknown,
  /** "all", "sort" or the id of a plate. */
  vUpdatePortalData: '' as string,
  /** A home page is shown. */
  vAddIndexListening: false,
  /** What the app's own chat has still to do. */
  vInAppImAction: '' as '' | 'login' | 'logout',
  vServiceCatalogue: [] as { name: string; id: string }[],
  /** The chat tab has loaded. */
  vImRootOnload: false,
  vSettledTipChecked: false,
  vtEnterpriseInfoState: '' as '' | (TradingEnterprise & { systemid?: string }),
  vtCurrentEcId: customerSide as string,
  vtTabbar: [] as ModelTab[],
  vtCurrentTabbar: 0,
  vtCurrentRoleMenu: [] as string[],
  vWCurrentEcId: '' as string,
  vWRoleList: [] as { name: string; id?: string }[],
  vWUserLatLng: {} as Fields,
  vWCurrentTabbar: 1,
  /** Where the files of chat messages lie on the device. */
  vIMFileMapping: {} as Record<string, string>,
  vmCity: {} as Fields,
  vmHistorySearch: {} as Fields,
  vShowMarket: false as boolean | undefined,
  vmMarketResourceType: [] as Fields[],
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
