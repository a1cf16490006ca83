import { type ReactNode, useState } from 'react';
import type { UpdateState, UpdateStatus } from '../../../contracts/host/updateStatus.ts';
import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useUpdates } from '../../client/preferences/lazyUpdateStores.ts';
import { promptFactsOf } from '../../client/preferences/updatePrompt.ts';
import '../../platform/app-kit/buttons/largeActions.css';
import { KitDialog } from '../../platform/app-kit/dialog/KitDialog.tsx';
import { BotMascot } from '../../platform/mascot/BotMascot.tsx';
import { themeInk } from '../../platform/mascot/design/colors.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { updateStatusLine } from '../statusTexts.ts';
import { useUpdateRestart } from '../useUpdateRestart.ts';
import { packageManagerLayoutOf } from './installCommands.ts';
import {
  PackageManagerAlternative,
  PackageManagerInstructions,
  UpdateDownloadLink,
} from './packageManager.tsx';
import { UpdateCoverHeadline, UpdateCoverProgress } from './progress.tsx';
import './updateCover.css';

interface UpdateCoverProps {
  status: UpdateStatus;
  /** It has left the screen. */
  onGone(): void;
}

/** Lies over the window while this version may not be used any more, and shows the way to the next. */
export function UpdateCover({ status, onGone }: UpdateCoverProps) {
  const { say } = useTexts();
  const { updatePrompt } = useUpdates();
  const { state } = status;
  const isRequired = status.isBelowMinimumVersion;
  const layout = packageManagerLayoutOf(status);
  const readyVersion = !layout && state.type === 'ready' ? state.version : null;
  const onOpenDownload = () =>
    updatePrompt.reportAction({ surface: 'blocker', action: 'clicked', kind: 'check' });
  return (
    <KitDialog
      open={isRequired}
      isAnimated
      isUnasked
      isDismissable={false}
      className="tamb-update-cover"
      onTransitionStatusChange={onGone}
    >
      <div className="tamb-update-cover__body">
        <BotMascot
          body="flower"
          appearance={{ ink: themeInk('purple'), cutout: false }}
          size={112}
          state="idle"
        />
        <UpdateCoverHeadline
          headlineText={say(readyVersion ? text.coverReady : text.needed)}
          detailText={
            layout
              ? null
              : readyVersion
                ? say(text.coverReadyDetail, { 0: readyVersion })
                : say(text.neededDetail)
          }
          isWorking={!layout && promptFactsOf(state).kind === 'progress'}
          isLeaving={!isRequired}
        />
        {layout ? (
          <>
            <PackageManagerInstructions layout={layout} />
            <PackageManagerAlternative layout={layout} onOpenDownload={onOpenDownload} />
          </>
        ) : (
          <CoverStep status={status} onOpenDownload={onOpenDownload} />
        )}
      </div>
    </KitDialog>
  );
}

/** How far the app is with its update, and what it needs of the user. */
function CoverStep({ status, onOpenDownload }: { status: UpdateStatus; onOpenDownload(): void }) {
  const texts = useTexts();
  const { say } = texts;
  const { state, manualUpdate } = status;
  const { updateStatus, updatePrompt } = useUpdates();
  const [refusal, setRefusal] = useState<string | null>(null);
  const { restart, isPending } = useUpdateRestart('blocker', setRefusal);
  const checking = useAction(updateStatus.check);
  const facts = promptFactsOf(state);
  const line = updateStatusLine(texts, status).text;

  if (facts.kind === 'progress')
    return (
      <UpdateCoverProgress
        fraction={state.type === 'downloading' ? state.progress : null}
        readout={line}
        readoutKey={state.type}
        isCounting={state.type === 'downloading' && state.progress !== null}
      />
    );
  const restartButton = (label: string) => (
    <CoverActions problem={refusal}>
      <Button
        variant="primary"
        size="lg"
        autoFocus
        isPending={isPending}
        pendingLabel={say(sharedText.restarting)}
        onClick={() => {
          setRefusal(null);
          restart(facts);
        }}
      >
        {label}
      </Button>
    </CoverActions>
  );
  if (state.type === 'ready') return restartButton(say(sharedText.restartToUpdate));
  if (state.type === 'move-required' && state.canMove) return restartButton(say(sharedText.moveAndRestart));
  const check = () => {
    updatePrompt.reportAction({ surface: 'blocker', action: 'clicked', ...facts });
    checking.dispatch();
  };
  return (
    <CoverActions problem={checking.failure === null ? problemOf(state, line) : say(sharedText.fetchFailed)}>
      {state.type === 'idle' && (
        <Button variant="primary" size="lg" isPending={checking.isPending} onClick={check}>
          {say(sharedText.checkForUpdates)}
        </Button>
      )}
      {state.type !== 'idle' || manualUpdate || facts.kind === 'error' ? (
        <UpdateDownloadLink
          label={say(sharedText.download)}
          url={manualUpdate?.url ?? outsideAddresses.website}
          onOpenDownload={onOpenDownload}
        />
      ) : null}
    </CoverActions>
  );
}

const problemOf = (state: UpdateState, line: string): string | null =>
  state.type === 'idle' && state.lastCheck?.result !== 'error' ? null : line;

const CoverActions = ({ problem, children }: { problem: string | null; children: ReactNode }) => (
  <div className="tamb-update-cover__actions tamb-large-actions">
    {children}
    {problem && <p role="alert">{problem}</p>}
  </div>
);
