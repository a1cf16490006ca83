import type { SlackChannel } from '../../../contracts/host/botAccess.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import type { BotShareAvailability } from './accessRows.ts';
import type { SlackSharingChange } from './slackSharing.ts';
import type {
  AudienceChange,
  BotShareDetails,
  ShareAudience,
  ShareChange,
  SharePlan,
  ShareRunOutcome,
} from './vocabulary.ts';

/** One Bot's sharing, as every surface reads and changes it. */
export interface BotSharing {
  /** `empty` for a Bot that can't be shared: a group chat, one in the box, a user without a team. */
  details: ReadState<BotShareDetails>;
  audience: ShareAudience;
  availability: BotShareAvailability;
  /** Null when the change alters nothing. */
  plan(change: ShareChange): SharePlan | null;
  toAudienceChange(change: ShareChange): AudienceChange;
  /** Sends again the write that ended `unsettled`, exactly as it was. */
  resendUnsettled(): Promise<ShareRunOutcome>;
  /** Shown at once, and taken back when it rejects. `candidates` are the channels that a search found. */
  changeSlackSharing(change: SlackSharingChange, candidates?: readonly SlackChannel[]): Promise<void>;
  refresh(): void;
}
