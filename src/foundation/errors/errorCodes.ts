export interface ErrorCodeEntry {
  /** The name of the constructor in `TambError`. */
  name: string;
  /** The area that the failure belongs to. Each has a hundred numbers of its own. */
  domain: string;
  retryable: boolean;
  /** The fields that a record may carry, and that may leave in reports. */
  payload: readonly string[];
}

/**
 * Reports of many versions are read side by side, so a number keeps its meaning for ever.
 * 0001 stands for every code that isn't here, such as one of a newer version.
 */
export const ERROR_CODES = {
  'TAMB-E0001': { name: 'unregistered', domain: 'unknown', retryable: false, payload: [] },

  'TAMB-E0100': { name: 'gatewayRefused', domain: 'gateway', retryable: true, payload: ['errno'] },
  'TAMB-E0101': { name: 'gatewayDns', domain: 'gateway', retryable: true, payload: ['errno'] },
  'TAMB-E0102': { name: 'gatewayTimeout', domain: 'gateway', retryable: true, payload: ['errno'] },
  'TAMB-E0103': { name: 'gatewayNetwork', domain: 'gateway', retryable: true, payload: ['errno'] },
  'TAMB-E0104': { name: 'gatewayAccessDenied', domain: 'gateway', retryable: false, payload: ['httpStatus'] },
  'TAMB-E0105': { name: 'gatewayHttp5xx', domain: 'gateway', retryable: true, payload: ['httpStatus'] },
  'TAMB-E0106': { name: 'gatewayPodHibernated', domain: 'gateway', retryable: true, payload: ['httpStatus'] },
  'TAMB-E0107': { name: 'boxAccessDenied', domain: 'gateway', retryable: false, payload: [] },

  'TAMB-E0200': { name: 'sessionSecretsUnavailable', domain: 'session', retryable: false, payload: [] },
  'TAMB-E0201': {
    name: 'sessionRefreshUnavailable',
    domain: 'session',
    retryable: true,
    payload: ['httpStatus', 'errno'],
  },
  'TAMB-E0202': {
    name: 'sessionRefreshRejected',
    domain: 'session',
    retryable: false,
    payload: ['httpStatus'],
  },
  'TAMB-E0203': { name: 'sessionRefreshMalformed', domain: 'session', retryable: true, payload: [] },

  'TAMB-E0300': {
    name: 'desktopCoordinatorHandoffFailed',
    domain: 'coordinator',
    retryable: true,
    payload: ['leg'],
  },
  'TAMB-E0301': {
    name: 'desktopCoordinatorExitTimeout',
    domain: 'coordinator',
    retryable: false,
    payload: ['timeoutMs'],
  },

  'TAMB-E0400': { name: 'clientRestoreFailed', domain: 'client', retryable: true, payload: ['stage'] },
  'TAMB-E0401': { name: 'clientRestoreStuck', domain: 'client', retryable: true, payload: ['stage'] },
  'TAMB-E0402': { name: 'clientQueuedFlushHostRejected', domain: 'client', retryable: false, payload: [] },
  'TAMB-E0403': {
    name: 'clientQueuedFlushCapabilityUnavailable',
    domain: 'client',
    retryable: true,
    payload: [],
  },
  'TAMB-E0404': { name: 'clientQueuedFlushNonceMismatch', domain: 'client', retryable: false, payload: [] },
  'TAMB-E0405': { name: 'clientQueuedSendSuperseded', domain: 'client', retryable: false, payload: [] },
  'TAMB-E0406': { name: 'clientQueuedSendExpired', domain: 'client', retryable: true, payload: [] },

  'TAMB-E0500': { name: 'connectorAuthAbandoned', domain: 'connectors', retryable: true, payload: [] },
  'TAMB-E0501': {
    name: 'connectorOauthCallbackFailed',
    domain: 'connectors',
    retryable: true,
    payload: ['reason', 'oauthError', 'aadsts', 'oauthErrorSubtype'],
  },
  'TAMB-E0502': {
    name: 'credentialProviderSetupFailed',
    domain: 'connectors',
    retryable: true,
    payload: ['reason'],
  },

  'TAMB-E0600': { name: 'updateFeedHttpStatus', domain: 'updates', retryable: true, payload: ['httpStatus'] },
  'TAMB-E0601': { name: 'updateFeedMalformed', domain: 'updates', retryable: true, payload: [] },
  'TAMB-E0602': { name: 'updateCheckTimedOut', domain: 'updates', retryable: true, payload: [] },
  'TAMB-E0603': { name: 'updateCheckOffline', domain: 'updates', retryable: true, payload: ['errno'] },
  'TAMB-E0604': { name: 'updateFeedFetchFailed', domain: 'updates', retryable: true, payload: ['errno'] },
  'TAMB-E0605': {
    name: 'updateAppImageReplaceFailed',
    domain: 'updates',
    retryable: true,
    payload: ['errno'],
  },
  'TAMB-E0606': {
    name: 'updateInstallerSpawnFailed',
    domain: 'updates',
    retryable: true,
    payload: ['errno'],
  },
  'TAMB-E0607': { name: 'updateApplyRejected', domain: 'updates', retryable: false, payload: [] },
  'TAMB-E0608': { name: 'updateAutoRelaunchFailed', domain: 'updates', retryable: true, payload: [] },
  'TAMB-E0609': { name: 'updateStagedNotAdopted', domain: 'updates', retryable: true, payload: [] },
  'TAMB-E0610': { name: 'updateApplyIncomplete', domain: 'updates', retryable: true, payload: [] },
  'TAMB-E0611': { name: 'updateDisabled', domain: 'updates', retryable: false, payload: ['reason'] },

  'TAMB-E0700': { name: 'persistedSliceCorrupt', domain: 'persistence', retryable: false, payload: [] },
  'TAMB-E0701': {
    name: 'persistedSliceIoFailed',
    domain: 'persistence',
    retryable: true,
    payload: ['errno'],
  },
  'TAMB-E0702': { name: 'persistedStoreFull', domain: 'persistence', retryable: false, payload: [] },
} as const satisfies Record<`TAMB-E${string}`, ErrorCodeEntry>;

export type TambErrorCode = keyof typeof ERROR_CODES;
