import { useLayoutEffect, useState } from 'react';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { useForeverBox } from '../../client/box/forever-box/useForeverBox.ts';
import { useBoxStatusInput } from '../../client/box/useBotComputerStatus.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitBoxScreen } from '../../platform/app-kit/surface/KitBoxScreen.tsx';
import { VncPage } from '../../platform/guests/VncPage.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useNavigationView } from '../../platform/navigation/views/NavigationProvider.tsx';
import { useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { screenOffer } from '../frames/screenOffer.ts';
import { useWakeFollow } from '../useWakeFollow.ts';
import { BotPointer } from './BotPointer.tsx';
import { text } from './messages.ts';
import { PreviewLines } from './PreviewLines.tsx';
import { previewLinesOf, type PreviewRetry, previewStateOf } from './previewState.ts';
import './screen.css';
import { nextSleepStage, type SleepStage } from './sleepStage.ts';
import { RETRIES, useScreenRetry } from './useScreenRetry.ts';
import { useScreenStream } from './useScreenStream.ts';
import { VncConnectingOverlay } from './VncConnectingOverlay.tsx';

const wakeFollow = createDelayPolicy({ name: 'preview-wake-follow', delayMs: 4_000 });

/** A Bot's screen in small. Looking at it wakes nothing. */
export function ScreenPreview({ agent, onOpen }: { agent: AgentRow; onOpen: (() => void) | undefined }) {
  const say = useTranslate();
  const { foreverBox } = useClient();
  const view = useBoxStatusInput(agent.id);
  const isSleeping = view.hostPhase === 'asleep' || view.hostPhase === 'away';
  const knownUrl = useForeverBox(agent.id).status?.vncUrl ?? null;
  const vncUrl = isSleeping ? null : knownUrl;
  const isCovered = useStore(screenOffer.covers) > 0;
  const isShown = useNavigationView().overlay.length === 0 && !isCovered;
  const isLent = useStore(screenOffer.claims)?.url === vncUrl && vncUrl !== null;
  const stream = useScreenStream({ agentId: agent.id, url: isLent ? null : vncUrl }, 'preview', isShown);
  const offered = stream.isPainted ? vncUrl : null;
  useLayoutEffect(() => (offered === null ? undefined : screenOffer.offer({ url: offered })), [offered]);
  const hostPhase = useWakeFollow(
    {
      agentId: agent.id,
      hostPhase: view.hostPhase,
      isPreviewSleeping: vncUrl === null,
      isPreviewOver: stream.isWaitOver,
    },
    wakeFollow,
  );

  const [stage, setStage] = useState<SleepStage>('idle');
  const next = stream.isPainted ? 'idle' : nextSleepStage(stage, view);
  if (next !== stage) setStage(next);
  const sleepStage = stage === 'failed' ? 'wake-failed' : stage === 'requested' ? 'waking' : null;

  const state = previewStateOf({
    hostPhase,
    // Once the box is lost, what was read before says nothing about it.
    view: { ...view, isStatusUnavailable: view.isStatusUnavailable || view.isHostUnreachable },
    vncUrl,
    sleepStage,
    isCrashed: stream.isCrashed,
    isPainted: stream.isPainted,
    isStreamWaitOver: stream.isWaitOver,
  });
  const retries: Record<PreviewRetry, () => void> = {
    wake() {
      void foreverBox.ensure(agent.id, { demand: 'person' });
      setStage('requested');
    },
    status() {
      void foreverBox.readStatus(agent.id, { demand: 'person' });
      stream.retry();
    },
    stream: stream.retry,
  };

  const isStatusMissing = state.kind === 'unreachable' && state.retry === 'status';
  // The computer may have come up after a failed wake, and the pane would go on calling it offline.
  const isStale = isStatusMissing || view.isWakeFailed;
  useScreenRetry(isStale ? RETRIES.computer : null, () => void foreverBox.readStatus(agent.id));

  return (
    <KitBoxScreen theme={useResolvedTheme()} className="tamb-screen-preview" data-state={state.kind}>
      {vncUrl !== null && !isLent && (
        <VncPage
          key={stream.key}
          {...stream.page}
          url={vncUrl}
          title={say(text.screenOf, { name: agent.name })}
          isInteractive={false}
          hasInput={false}
          isVisible={isShown}
        />
      )}
      {stream.size && <BotPointer agentId={agent.id} size={stream.size} />}
      {state.kind === 'live' ? (
        !stream.isPainted && <VncConnectingOverlay tone="cover" />
      ) : (
        <PreviewLines
          lines={previewLinesOf(state)}
          isShown={isShown}
          onAction={() => state.kind === 'unreachable' && retries[state.retry]()}
        />
      )}
      {onOpen && state.kind !== 'on-device' && state.kind !== 'unreachable' && (
        <button
          type="button"
          className="tamb-screen-preview__open"
          aria-label={say(text.open, { name: agent.name })}
          onClick={() => {
            onOpen();
            if (state.kind === 'asleep') setStage('requested');
          }}
        />
      )}
    </KitBoxScreen>
  );
}
