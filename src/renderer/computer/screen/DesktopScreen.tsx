import type { ReactNode, Ref } from 'react';
import type { BoxStatusInput } from '../../client/box/boxStatus.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitBoxScreen } from '../../platform/app-kit/surface/KitBoxScreen.tsx';
import { VncPage } from '../../platform/guests/VncPage.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useResolvedTheme } from '../../platform/theme/useResolvedTheme.ts';
import { ComputerProgressBar } from '../rebuild-progress/ComputerProgressBar.tsx';
import { trackDevicePixelSize } from './devicePixelSize.ts';
import { text } from './messages.ts';
import { desktopScreenMessageOf } from './screenMessage.ts';
import type { useScreenStream } from './useScreenStream.ts';
import { VncConnectingOverlay } from './VncConnectingOverlay.tsx';

export interface DesktopScreenProps {
  name: string;
  url: string | null;
  view: BoxStatusInput;
  stream: ReturnType<typeof useScreenStream>;
  hasControl: boolean;
  onWake(): void;
  onLeave(): void;
  ref?: Ref<HTMLDivElement>;
  /** Laid over the picture. */
  children?: ReactNode;
}

const trackSize = (frame: HTMLElement | null) => (frame ? trackDevicePixelSize(frame) : undefined);

/** The remote desktop as large as it fits, or why it isn't there. */
export function DesktopScreen(props: DesktopScreenProps) {
  const { name, url, view, stream, hasControl, onWake, onLeave, ref, children } = props;
  const say = useTranslate();
  const isLost = stream.isCrashed || stream.isWaitOver;
  // Input is let through only once the screen is painted.
  const hasInput = hasControl && stream.isPainted;
  const isWaking = view.phase === 'starting' || view.hostPhase === 'waking' || view.isWakePending;
  const isAsleep = view.hostPhase === 'asleep' && !isWaking;
  const reason = view.phase === 'local' ? text.onDevice : isWaking ? text.waking : isAsleep && text.asleep;
  const { message, progressPercent, isBusy, hasRetry } = desktopScreenMessageOf(say, {
    hostPhase: view.hostPhase,
    isScreenLoading: !view.isStatusKnown && !view.isStatusUnavailable && !isLost,
    isScreenUnavailable: isLost || view.isStatusUnavailable || view.isWakeFailed,
    subjectLabel: name,
    emptyMessage: reason ? say(reason) : null,
    isEmptyLoading: isWaking,
    pullPercent: view.phase === 'pulling' ? view.pullPercent : null,
  });
  const retry = () => {
    onWake();
    stream.retry();
  };
  return (
    <div ref={ref} className="tamb-computer-stage">
      <div ref={trackSize} className="tamb-computer-stage__fit">
        <KitBoxScreen
          theme={useResolvedTheme()}
          className="tamb-computer-screen"
          data-has-control={hasInput || undefined}
        >
          {url !== null && (
            <VncPage
              key={stream.key}
              {...stream.page}
              url={url}
              title={say(text.screenOf, { name })}
              isInteractive
              hasInput={hasInput}
              isVisible
              onLeave={onLeave}
            />
          )}
          {url === null || isLost ? (
            <div className="tamb-computer-screen__message" role="status">
              {isBusy && progressPercent === null && <KitSpinner aria-hidden />}
              <p>{message}</p>
              {progressPercent !== null && <ComputerProgressBar value={progressPercent / 100} />}
              {(hasRetry || isAsleep) && (
                <Button variant="secondary" onClick={retry}>
                  {say(hasRetry ? text.retry : text.wake)}
                </Button>
              )}
            </div>
          ) : (
            !stream.isPainted && <VncConnectingOverlay tone="plain" />
          )}
          {children}
        </KitBoxScreen>
      </div>
    </div>
  );
}
