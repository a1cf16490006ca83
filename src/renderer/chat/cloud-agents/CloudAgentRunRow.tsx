import type { ReactNode } from 'react';
import type { CloudAgentInfo } from '../../../contracts/coordinator/cloudAgents.ts';
import { canBeStopped } from '../../client/cloud-agents/cloudAgentRuns.ts';
import type { CloudAgentOpenTarget } from '../../client/cloud-agents/openTarget.ts';
import type { StopPhase } from '../../client/cloud-agents/useStopCloudAgent.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { DecisionButton } from '../../platform/app-kit/buttons/DecisionButton.tsx';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { KitShimmerText } from '../../platform/app-kit/status/activity.tsx';
import { durationText } from '../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { CloudAgentOpenTargetsMenu } from '../composer/chips/CloudAgentOpenTargetsMenu.tsx';
import type { CardKit } from './CloudAgentCardGate.tsx';
import { CloudAgentCardNote } from './CloudAgentCardNote.tsx';
import { text } from './messages.ts';
import { badgeOf, laneOf, runDisplayOf } from './runDisplay.ts';
import { sourceControlFailureOf } from './runFailures.ts';

export interface CloudAgentRunRowProps {
  kit: CardKit;
  /** Null for a run that isn't there, or not yet. */
  info: CloudAgentInfo | null;
  isPending: boolean;
  launchTitle: string;
  launchedAtMs: number | null;
  openTarget: CloudAgentOpenTarget;
  stopPhase: StopPhase;
  onOpen(target: CloudAgentOpenTarget): void;
  onOpenTargetChange(target: CloudAgentOpenTarget): void;
  onOpenPr(url: string): void;
  /** Absent where a run can't be stopped. */
  onStop?: (() => void) | undefined;
  /** What stands below the run, in the same card. */
  children?: ReactNode;
}

export function CloudAgentRunRow({
  kit,
  info,
  isPending,
  launchTitle,
  launchedAtMs,
  openTarget,
  stopPhase,
  onOpen,
  onOpenTargetChange,
  onOpenPr,
  onStop,
  children,
}: CloudAgentRunRowProps) {
  const say = useTranslate();
  const name = info?.name.trim() || launchTitle.trim() || say(text.unnamedRun);
  if (isPending && !info) return <kit.CloudAgentLoadingRow title={name} />;
  const display = runDisplayOf(info);
  const [badge, lane] = info ? [badgeOf(info), laneOf(info)] : [null, null];
  const mayStop = onStop && info && canBeStopped(info);
  const failure = (info?.status === 'error' && info.failure && sourceControlFailureOf(info.failure)) || null;
  return (
    <div className="tamb-agent-run-entry" data-run-status={display.state}>
      <div className="tamb-agent-run">
        <kit.CloudAgentStatusMark display={display} />
        <button
          type="button"
          className="tamb-agent-run__face"
          title={say(text.openRun, { name })}
          onClick={() => onOpen(openTarget)}
        >
          <b>
            <bdi>{name}</bdi>
          </b>
          <small>
            <span>
              <RunLine info={info} launchedAtMs={launchedAtMs} />
            </span>
            {info && (info.filesChanged > 0 || info.linesAdded + info.linesRemoved > 0) && (
              <kit.CloudAgentChangesLine {...info} />
            )}
          </small>
        </button>
        {badge && <kit.CloudAgentStatusBadge badge={badge} state={display.state} />}
        {lane && <kit.CloudAgentPrLane lane={lane} onOpenPr={onOpenPr} />}
        {mayStop && (
          <DecisionButton
            about={info.bcId}
            variant="ghost"
            size="sm"
            isPending={stopPhase === 'stopping'}
            pendingLabel={say(text.stopping)}
            onDecide={onStop}
          >
            {say(text.stop)}
          </DecisionButton>
        )}
        <KitMenu.Root>
          <KitMenu.Trigger>
            <IconButton icon="dots-3-horizontal" variant="ghost" size="sm" aria-label={say(text.actions)} />
          </KitMenu.Trigger>
          <CloudAgentOpenTargetsMenu
            targets={[
              { target: 'default' as const, label: say(text.openInEditor), icon: 'mivren-logo' },
              { target: 'web' as const, label: say(text.openInWeb), icon: 'globe' },
            ]}
            onOpen={({ target }) => {
              onOpenTargetChange(target);
              onOpen(target);
            }}
          />
        </KitMenu.Root>
      </div>
      {mayStop && stopPhase === 'failed' && (
        <CloudAgentCardNote reason="stop">{say(text.couldNotStop)}</CloudAgentCardNote>
      )}
      {failure && (
        <CloudAgentCardNote reason="failure">
          {say(failure.text)} {failure.helpUrl && <HelpLink url={failure.helpUrl} />}
        </CloudAgentCardNote>
      )}
      {children}
    </div>
  );
}

function HelpLink({ url }: { url: string }) {
  const openLink = useLinkOpener();
  return (
    <a
      href={url}
      onClick={(event) => {
        event.preventDefault();
        openLink(url);
      }}
    >
      {useTranslate()(text.howToAllow)}
    </a>
  );
}

/** What the run does, in a few words. */
function RunLine({ info, launchedAtMs }: Pick<CloudAgentRunRowProps, 'info' | 'launchedAtMs'>): ReactNode {
  const texts = useTexts();
  const { say } = texts;
  const nowMs = useNowMs();
  if (!info) return say(text.unknownRun);
  switch (info.status) {
    case 'creating':
      return <KitShimmerText>{say(text.gettingReady)}</KitShimmerText>;
    case 'running': {
      const minutes = launchedAtMs === null ? 0 : Math.floor((nowMs - launchedAtMs) / 60_000);
      return minutes < 1
        ? say(text.working)
        : say(text.workingFor, { duration: durationText(minutes, texts) });
    }
    case 'finished':
      return say(runDisplayOf(info).label);
    case 'error':
      return (!sourceControlFailureOf(info.failure ?? '') && info.failure) || say(text.couldNotFinish);
    case 'expired':
      return say(text.expired);
    case 'unknown':
      return say(text.unreadable);
  }
}
