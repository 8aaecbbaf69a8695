import { BiometricAuth, BiometryErrorType as Fault, BiometryType, type BiometryError } from '@aparajita/capacitor-biometric-auth'
import { isTestBuild } from './test-build'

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
 * Lets browser tests simulate a face. Later calls wait for it: each call while the plug-in loads creates a new instance, without the face.
 * The module itself must not wait: the plug-in may need code from the file that contains it.
 */
const face = isTestBuild && BiometricAuth.checkBiometry().then(() => Object.assign(window, { BiometricAuth }))

export const biometrics = {
  async check(): Promise<{ supportMode: SoterMode[]; isEnrolled: boolean }> {
    await face
    const { biometryTypes, isAvailable } = await BiometricAuth.checkBiometry()
    return { supportMode: biometryTypes.flatMap((type) => modes[type] ?? []), isEnrolled: isAvailable }
  },
  /** Returns 0 if the user was recognised, else an error code. */
  async authenticate(reason?: string): Promise<number> {
    try {
      await BiometricAuth.authenticate({ reason, cancelTitle: '取消', androidTitle: '验证身份' })
      return 0
    } catch (failure) {
      return errCodes[(failure as BiometryError).code] ?? 90007
    }
  },
}
