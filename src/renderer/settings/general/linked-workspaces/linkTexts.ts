import type { SlackLinkedWorkspace } from '../../../../contracts/host/methods/connectors.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import type { LinkHold } from './linkState.ts';
import { text } from './messages.ts';

export function linkedOnText(
  { say, locale }: Pick<Texts, 'say' | 'locale'>,
  { linkedAt, status }: Pick<SlackLinkedWorkspace, 'linkedAt' | 'status'>,
): string {
  const linkedOn = dateText(linkedAt, 'longDate', locale);
  switch (status) {
    case 'connected':
      return say(text.linked, { linkedOn });
    case 'needs_reconnect':
      return say(text.needsReconnect, { linkedOn });
    case 'restricted':
      return say(text.restricted, { linkedOn });
    default:
      return status;
  }
}

/** What stops with the link, and what becomes of the routines that use the workspace. */
export function unlinkWarningText(
  say: Texts['say'],
  link: SlackLinkedWorkspace,
  links: readonly SlackLinkedWorkspace[],
): string {
  const { displayName: name, routineCount: count } = link;
  const others = links.filter(({ slackTeamId }) => slackTeamId !== link.slackTeamId);
  if (others.length === 0)
    return count > 0 ? say(text.lastUnlinkedWithRoutines, { count }) : say(text.lastUnlinked);
  if (count <= 0) return say(text.oneUnlinked, { name });
  const [home, ...further] = others.filter(({ status }) => status === 'connected');
  if (!home) return say(text.oneUnlinkedHomeless, { name, count });
  return further.length > 0
    ? say(text.oneUnlinkedPausing, { name, count })
    : say(text.oneUnlinkedMoving, { name, count, target: home.displayName });
}

export function holdText(say: Texts['say'], { reason, adminPageUrl }: LinkHold): string {
  if (adminPageUrl === null)
    return say(reason === 'reconnect' ? text.memberReconnect : text.memberNotEnabled);
  return say(reason === 'reconnect' ? text.adminReconnect : text.adminNotEnabled);
}
