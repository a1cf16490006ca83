import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { BoxAccess } from '../../client/box/boxAccess.ts';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { text } from './messages.ts';

const unreachable = { icon: 'plug-slash', title: text.botsFailed, detail: text.botsFailedDetail } as const;

const words: Record<BoxAccess['kind'], { icon: IconName; title: MessageId; detail: MessageId }> = {
  open: unreachable,
  asleep: { icon: 'moon', title: text.boxAsleep, detail: text.boxAsleepDetail },
  paused: { icon: 'pause', title: text.paused, detail: text.pausedDetail },
  denied: { icon: 'lock', title: text.accessDenied, detail: text.accessDeniedDetail },
  blocked: { icon: 'lock', title: text.boxBlocked, detail: text.boxBlockedDetail },
};

/** Why the Bots in the box aren't there, and what trying again is called. The backend's own words go first. */
export function boxAccessTexts(access: BoxAccess, say: (id: MessageId) => string) {
  const { icon, title, detail } = words[access.kind];
  return {
    icon,
    title: say(title),
    detail: say(detail),
    retryLabel: say(access.kind === 'asleep' ? text.wakeUp : text.tryAgain),
    ...(access.kind === 'blocked' && access.display),
  };
}
