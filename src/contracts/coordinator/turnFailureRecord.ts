import type { OfferedAction } from '../../foundation/model/accounts/usageActionOfButton.ts';

export type TurnFailureCode =
  | 'internal'
  | 'timeout'
  | 'usage_limit'
  | 'rate_limit'
  | 'team_policy_unavailable'
  | 'unpaid_invoice'
  | 'provider_content_blocked'
  | 'box_updating'
  | 'inference_hook_blocked'
  | 'inference_hook_unavailable'
  | 'model_region_unsupported'
  | 'unknown';

/** What the user can do about a failed turn. An upgrade without a label is worded where it is shown. */
export type FailureButton = OfferedAction | { kind: 'upgrade' | 'upgradeChoice'; url: string };

/** The backend's own words on why it refused. */
export interface TurnDenial {
  title?: string;
  detail: string;
  actions: FailureButton[];
  /** `detail` is the reason that the team's own check gave. */
  hasDenyReason?: true;
  /** Which limit was hit. `mivren` is that of the whole account, which no weekly reset lifts. */
  usageLimitKind?: 'mivren' | 'tamb';
  /** Whether one balance pays for all further usage. Absent where the backend doesn't say. */
  unifiedMoreUsage?: boolean;
}

/** A turn that failed on the backend. */
export interface TurnFailureRecord {
  agentId: string;
  sessionId: string;
  turnId: string;
  summary: string;
  failedAtMs: number;
  /** Account whose limits or payments are at fault. */
  account?: 'owner' | 'acting_user' | 'team_service_account';
  canRollBack?: true;
  /** The first entry that a roll-back removes. */
  rollBackFromSeq?: number;
  code: TurnFailureCode;
  denial?: TurnDenial;
}
