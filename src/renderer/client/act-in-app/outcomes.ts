export interface InAppRequest {
  id: string;
  value?: string;
}

/** Why a request wasn't even looked at. */
export type GateStop =
  'disabled' | 'repeat' | 'not-selected' | 'wake' | 'group' | 'other-viewer' | 'hidden' | 'stale';

export type ActionOutcome =
  'unknown-action' | 'bad-value' | 'applied' | 'opened-for-user' | 'navigated' | 'failed';

export type InAppOutcome = GateStop | ActionOutcome | 'invalid' | 'opened';
