import type { ReactNode } from 'react';
import { botLabel } from '../../../foundation/model/bots/agentDisplayName.ts';
import { useSelectTeam } from '../../client/team/useSelectTeam.ts';
import { usePreviousTeamId, useSelectedTeamId, useTeamName } from '../../client/team/useTeams.ts';
import { KitIconAvatar } from '../../platform/app-kit/avatar/KitAvatar.tsx';
import { avatarPx } from '../../platform/app-kit/avatar/sizes.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitAgentItem } from '../../platform/app-kit/rows/KitAgentItem.tsx';
import { KitOrbitSpinner } from '../../platform/app-kit/status/KitOrbitSpinner.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStatusText } from '../../platform/overlays/announcements.ts';
import { useShellRegionCovered } from '../../platform/overlays/shellRegion.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ProgressRing } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { computerAsleepMessages, text } from './messages.ts';
import './stateRows.css';

/** Grey shapes where the Bots will stand. */
export function SidebarLoading() {
  const say = useTranslate();
  return (
    <div className="tamb-sidebar-loading" role="status" aria-label={say(text.loadingBots)}>
      {[64, 48, 72].map((width) => (
        <span key={width}>
          <i />
          <b style={{ width: `${width}%` }} />
        </span>
      ))}
    </div>
  );
}

export function SidebarEmpty() {
  const say = useTranslate();
  return (
    <div className="tamb-empty-sidebar">
      <b>{say(text.noBots)}</b>
      {say(text.noBotsDetail)}
    </div>
  );
}

export function SidebarConnectingState() {
  const label = useTranslate()(text.connecting);
  useStatusText(useShellRegionCovered('sidebar') ? null : label);
  return (
    <div className="tamb-agents-state tamb-agents-state--connecting">
      <KitOrbitSpinner label={label} size={40} />
    </div>
  );
}

export function ComputerAsleepNotice() {
  const say = useTranslate();
  return (
    <div className="tamb-agents-state tamb-agents-state--asleep" role="status">
      <Icon name="device-desktop" size="sm" aria-hidden />
      <span className="tamb-agents-state__label">{say(computerAsleepMessages.title)}</span>
      <span className="tamb-agents-state__body">{say(computerAsleepMessages.detail)}</span>
    </div>
  );
}

interface Retry {
  isRetrying: boolean;
  onRetry(): void;
}

interface StateRowProps extends Retry {
  label: string;
  body: string;
  action?: ReactNode;
  modifier: 'unreachable' | 'team-access-blocked' | 'unsaved';
}

export function SidebarStateRow({ label, body, action, modifier, isRetrying, onRetry }: StateRowProps) {
  const say = useTranslate();
  return (
    <div className={`tamb-agents-state tamb-agents-state--${modifier}`} role="status">
      <span className="tamb-agents-state__label">{label}</span>
      <span className="tamb-agents-state__body">{body}</span>
      <div className="tamb-agents-state__actions">
        {action}
        <Button
          size="sm"
          variant="secondary"
          className="tamb-agents-state__retry"
          leadingIcon="refresh"
          isPending={isRetrying}
          onClick={onRetry}
        >
          <span className="tamb-agents-state__word">{say(text.retry)}</span>
        </Button>
      </div>
    </div>
  );
}

const unreachableTexts = {
  'access-blocked': { title: text.notSetUp, detail: text.notSetUpDetail },
  asleep: computerAsleepMessages,
};

export function SidebarUnreachableState({
  reason,
  ...retry
}: Retry & { reason: keyof typeof unreachableTexts }) {
  const say = useTranslate();
  const { title, detail } = unreachableTexts[reason];
  return <SidebarStateRow modifier="unreachable" label={say(title)} body={say(detail)} {...retry} />;
}

export function SidebarTeamAccessBlockedState(retry: Retry) {
  const say = useTranslate();
  const teamName = useTeamName(useSelectedTeamId());
  const previousTeamId = usePreviousTeamId();
  const previousTeamName = useTeamName(previousTeamId);
  const { select, isPending } = useSelectTeam();
  const action = previousTeamId !== null && previousTeamName !== null && (
    <Button
      size="sm"
      variant="primary"
      className="tamb-agents-state__switch-back"
      leadingIcon="arrow-left"
      disabled={isPending}
      onClick={() => select(previousTeamId)}
    >
      <span className="tamb-agents-state__word">{say(text.switchBack, { previousTeamName })}</span>
    </Button>
  );
  const body = teamName ? say(text.teamBlockedNamed, { teamName }) : say(text.teamBlockedDetail);
  return (
    <SidebarStateRow
      modifier="team-access-blocked"
      label={say(text.teamBlocked)}
      body={body}
      action={action}
      {...retry}
    />
  );
}

export function SidebarRecoverState({
  isRecovering,
  onRecover,
}: {
  isRecovering: boolean;
  onRecover(): void;
}) {
  const say = useTranslate();
  return (
    <div className="tamb-agents-state tamb-agents-state--recover">
      <span className="tamb-agents-state__body">{say(text.recoverDetail)}</span>
      <div className="tamb-agents-state__actions">
        <Button
          size="sm"
          variant="secondary"
          className="tamb-agents-state__recover"
          disabled={isRecovering}
          onClick={onRecover}
        >
          {say(isRecovering ? text.recovering : text.recover)}
        </Button>
      </div>
    </div>
  );
}

export function SidebarCreatingRow({ name }: { name: string }) {
  const texts = useTexts();
  const label = botLabel({ name }, texts);
  return (
    <KitAgentItem
      className="tamb-agent-item--creating"
      role="status"
      aria-label={texts.say(text.creatingNamed, { name: label })}
      disabled
      isSelected
      avatar={
        <span aria-hidden>
          <KitIconAvatar icon="person" sizePx={avatarPx('lg')} />
        </span>
      }
      name={label}
      preview={texts.say(text.creating)}
      end={<SidebarSpinner />}
    />
  );
}

const SidebarSpinner = () => (
  <span className="tamb-agents-sidebar__spinner" aria-hidden>
    <ProgressRing indeterminate decorative />
  </span>
);
