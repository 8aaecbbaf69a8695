/*
 * Declares the endpoints for the user's delegate, services, experiences, education, addresses and
 * avatar, with response types for the first two reads only.
 */
import type { ServiceRecord } from './service'
import { asList, type EndpointGroup } from '../endpoints'

export interface MineResponses {
  getDelegatePerson: string | null
  getServices: ServiceRecord[]
}

/**
 * The delegate is read from `trust/user` but saved to `trust/user/`; the final slash is part of
 * the path.
 */
export const mine = {
  gets: [
    ['getDelegatePerson', '/bpm/run_ext/bpmRun/trust/user'],
    asList(['getServices', '/service_market_auth/my_services']),
    ['getWorkExperiences', '/bcenterorg/org/persons/common_work_experiences/'],
    ['getEducation', '/bcenterorg/org/persons/common_education_experiences/'],
    ['getAddress', '/bcenterorg/org/persons/commonaddress/list'],
  ],
  posts: [
    ['saveDelegatePerson', '/bpm/run_ext/bpmRun/trust/user/'],
    ['updateAvatar', '/bcenterorg/orgidentities/my_logo_resource'],
  ],
} as const satisfies EndpointGroup
