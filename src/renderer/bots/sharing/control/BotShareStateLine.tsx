import type { ReactNode } from 'react';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useBotSharing } from '../../../client/sharing/useBotSharing.ts';
import type { ShareReach } from '../../../client/sharing/vocabulary.ts';
import { DETAILS_PANEL_GATE } from '../../../client/team/teamBotRules.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { text } from './messages.ts';
import './stateLine.css';

type SharedReach = Exclude<ShareReach, { kind: 'private' }>;

/** `unknown`: the Bot can't be shared. */
export type BotShareState =
  | { kind: 'pending' | 'unknown' | 'private' }
  | { kind: 'failed'; retry(): void }
  | { kind: 'shared'; reach: SharedReach };

function useBotShareState(botId: string): BotShareState {
  const { details, refresh } = useBotSharing(botId);
  const reach = shownValue(details)?.reach;
  if (!reach && details.status === 'failed') return { kind: 'failed', retry: refresh };
  if (!reach) return { kind: details.status === 'loading' ? 'pending' : 'unknown' };
  return reach.kind === 'private' ? { kind: 'private' } : { kind: 'shared', reach };
}

interface BotShareStateGateProps {
  botId: string;
  children(state: BotShareState): ReactNode;
}

export const BotShareStateGate = ({ botId, children }: BotShareStateGateProps) =>
  children(useBotShareState(botId));

export interface BotShareStateLineProps {
  botId: string;
  align?: 'start' | 'center';
  /** Holds the line's height while nothing is known. */
  reservesSpace?: boolean;
  /** Says that the Bot is private; otherwise a private Bot has no line. */
  isPrivateToViewer?: boolean;
  /** Says "Team Bot" in place of the reach. */
  sharedLabel?: 'shared-bot';
  /** Shows a failed read, for a screen that needs the access list for more than this line. */
  tellsFailure?: boolean;
}

/** Who can use the Bot, in one line. */
export function BotShareStateLine(props: BotShareStateLineProps) {
  const { botId, align = 'center', reservesSpace = false, isPrivateToViewer = false, sharedLabel } = props;
  const say = useTranslate();
  const state = useBotShareState(botId);
  const teamIcon = useFeatureGate(DETAILS_PANEL_GATE) ? 'people' : 'building';
  const line = ([icon, words]: [IconName, string], isPlaceholder?: true) => (
    <KitText
      as="p"
      level="label"
      color="secondary"
      className="tamb-share-state-line"
      data-align={align}
      aria-hidden={isPlaceholder}
    >
      <Icon name={icon} size={align === 'start' ? 14 : 12} />
      <bdi>{words}</bdi>
    </KitText>
  );
  if (state.kind === 'failed') return props.tellsFailure ? <AccessUnread onRetry={state.retry} /> : null;
  if (state.kind === 'shared')
    return line(sharedLabel ? [teamIcon, say(text.teamBot)] : reachLineOf(state.reach, say));
  if (isPrivateToViewer && state.kind !== 'unknown') return line(['lock', say(text.privateLine)]);
  return state.kind === 'pending' && reservesSpace ? line([teamIcon, '\u00a0'], true) : null;
}

function AccessUnread({ onRetry }: { onRetry(): void }) {
  const say = useTranslate();
  return (
    <KitText
      as="p"
      role="alert"
      level="label"
      color="secondary"
      className="tamb-share-state-line"
      data-align="start"
    >
      <Icon name="exclamation-circle" size={14} />
      {say(text.unread)}
      <Button variant="ghost" size="sm" onClick={onRetry}>
        {say(text.tryAgain)}
      </Button>
    </KitText>
  );
}

function reachLineOf(reach: SharedReach, say: Texts['say']): [IconName, string] {
  if (reach.kind === 'people') return ['people', say(text.people, { count: reach.othersCount })];
  if (reach.kind === 'organization') {
    const name = reach.organizationName;
    return ['buildings', name ? say(text.organization, { name }) : say(text.someOrganization)];
  }
  const [named, nameless] = reach.kind === 'team' ? [text.team, text.someTeam] : [text.teams, text.someTeams];
  return ['people-3', reach.teamName ? say(named, { name: reach.teamName }) : say(nameless)];
}
