import type { ReadUpTo } from '../../client/transcript/snapshot.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { areJsonValuesEqual } from '../../../foundation/validate/json.ts';

/** All that the rows depend on beside the entries. Switches are off when absent. */
export interface FoldOptions {
  translate: Texts;
  /** Any moment of the day that labels call today; keep it for the whole day, or all rows are folded anew. */
  today: Date;
  unreadBoundaryAt?: number | null;
  /** Anchor of the unread line, if it was taken at this very boundary. */
  unreadAnchor?: ReadUpTo | null;
  /** Time of the entry just before the loaded ones. */
  precedingTimestampMs?: number | null;
  isTimestampOrdered?: boolean;
  groupsCloudAgentRuns?: boolean;
  rendersCloudAgentPeers?: boolean;
  cloudAgentPeerIds?: readonly string[] | null;
  holdsCloudAgentCards?: boolean;
  rendersMcpApps?: boolean;
  rendersPageWidgets?: boolean;
  groupChatViewer?: { authId: string; hasGroupChats?: boolean };
}

/** Leaves out the preceding timestamp, which bears on the first rows only. */
export const foldsAlike = (a: FoldOptions, b: FoldOptions): boolean =>
  a.translate === b.translate &&
  a.today.getTime() === b.today.getTime() &&
  areJsonValuesEqual(plainOptionsOf(a), plainOptionsOf(b));

const plainOptionsOf = (options: FoldOptions) => ({
  ...options,
  translate: null,
  today: null,
  precedingTimestampMs: null,
});
