import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { Reach } from '../../../client/box/reach.ts';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { text } from './messages.ts';

export interface Trouble {
  icon: IconName;
  title: MessageId;
  detail?: MessageId;
  retryLabel?: MessageId;
}

const waking: Trouble = { icon: 'moon', title: text.wakingUp };
const asleep: Trouble = {
  icon: 'moon',
  title: text.asleep,
  detail: text.asleepDetail,
  retryLabel: text.wakeUp,
};
const unreachable: Trouble = {
  icon: 'plug-slash',
  title: text.unreachable,
  detail: text.unreachableDetail,
  retryLabel: text.tryAgain,
};
const stale: Trouble = {
  icon: 'warning',
  title: text.stale,
  detail: text.staleDetail,
  retryLabel: text.tryAgain,
};
const unread: Trouble = {
  icon: 'warning',
  title: text.unread,
  detail: text.unreadDetail,
  retryLabel: text.tryAgain,
};

/** What stands in the place of a conversation that couldn't be read. */
export const stageTroubleOf = (reach: Reach): Trouble =>
  ({ waking, asleep, unreachable, offline: unread, refused: unread, rebuilding: unread, reachable: unread })[
    reach
  ];

/**
 * The trouble to show over the composer. The window itself says that it is offline or refused, and a sleep matters only
 * when a read has failed.
 */
export function dockTroubleOf(reach: Reach, hasReadFailed: boolean): Trouble | null {
  if (reach === 'waking') return waking;
  if (reach === 'unreachable') return unreachable;
  if (reach === 'offline' || reach === 'refused' || reach === 'rebuilding' || !hasReadFailed) return null;
  return reach === 'asleep' ? asleep : stale;
}
