import { BiometricAuth, BiometryErrorType as Fault, BiometryType, type BiometryError } from '@aparajita/capacitor-biometric-auth'
import { isTrial } from './trial'

export type SoterMode = 'facial' | 'fingerPrint'

const modes: Partial<Record<BiometryType, SoterMode>> = {
  [BiometryType.faceId]: 'facial',
  [BiometryType.faceAuthentication]: 'facial',
  [BiometryType.touchId]: 'fingerPrint',
  [BiometryType.fingerprintAuthentication]: 'fingerPrint',
}

const errCodes: Partial<Record<Fault, number>> = {
  [Fault.biometryNotAvailable]: 90001,
  [Fault.userCancel]: 90008,
  [Fault.userFallback]: 90008,
  [Fault.systemCancel]: 90008,
  [Fault.appCancel]: 90008,
  [Fault.authenticationFailed]: 90009,
  [Fault.biometryLockout]: 90010,
  [Fault.biometryNotEnrolled]: 90011,
}

/**
 * The browser tests have a face. It gets lost when the plug-in is called again while it loads: each call makes a new one.
 * The module itself must not wait for that: the plug-in may need code of the file that this one is packed into.
 */
const face = isTrial && BiometricAuth.checkBiometry().then(() => Object.assign(window, { BiometricAuth }))

/** The phone's own check of a face or a finger. */
export const biometrics = {
  async check(): Promise<{ supportMode: SoterMode[]; isEnrolled: boolean }> {
    await face
    const { biometryTypes, isAvailable } = await BiometricAuth.checkBiometry()
    return { supportMode: biometryTypes.flatMap((type) => modes[type] ?? []), isEnrolled: isAvailable }
  },
  /** 0: it is the owner; else why not. */
  async authenticate(reason?: string): Promise<number> {
    try {
      await BiometricAuth.authenticate({ reason, cancelTitle: '取消', androidTitle: '验证身份' })
      return 0
    } catch (failure) {
      return errCodes[(failure as BiometryError).code] ?? 90007
    }
  },
}
