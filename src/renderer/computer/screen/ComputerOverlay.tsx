import { useCallback, useEffect, useRef, useState } from 'react';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import { useAction } from '../../client/actions/useAction.ts';
import { useForeverBox } from '../../client/box/forever-box/useForeverBox.ts';
import { useBoxStatusInput } from '../../client/box/useBotComputerStatus.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { KitDialog } from '../../platform/app-kit/dialog/KitDialog.tsx';
import { useIsMounted } from '../../platform/behaviours/useIsMounted.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import type { EntrypointViewProps } from '../../platform/navigation/catalog/entrypoint.ts';
import { useNavigation } from '../../platform/navigation/views/NavigationProvider.tsx';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { useScreenClaim } from '../frames/screenOffer.ts';
import { computerOpening } from '../openComputer.ts';
import { text as teachText } from '../teach/messages.ts';
import { TeachButtons } from '../teach/TeachButtons.tsx';
import { useTeaching } from '../teach/useTeaching.ts';
import type { ComputerParams } from '../views/overlay/entrypoint.ts';
import { BotPointer } from './BotPointer.tsx';
import { ComputerControlBar, StepListToggle } from './ControlBar.tsx';
import { DesktopScreen } from './DesktopScreen.tsx';
import { text } from './messages.ts';
import './screen.css';
import { RETRIES, useScreenRetry } from './useScreenRetry.ts';
import { useScreenFocusReport } from './useScreenReports.ts';
import { useScreenStream } from './useScreenStream.ts';

/** The open Bot's computer, in front of the window. */
export function ComputerOverlay({ link }: EntrypointViewProps<ComputerParams>) {
  const { roster, selection, desktop } = useClient();
  const navigation = useNavigation();
  const currentId = useStoreSelector(selection.snapshots, ({ currentAgentId }) => currentAgentId);
  const agentId = link.params?.agentId;
  const agent = useStoreSelector(roster.snapshots, ({ agentsById }) => agentsById.get(agentId ?? ''));
  // Keys that are meant for one Bot's screen must never reach another's. The history doesn't lead back there either.
  const isGone = !agent || currentId !== agentId;
  useEffect(() => {
    if (isGone) navigation.forget(link);
  }, [isGone, navigation, link]);
  useEffect(() => {
    const tell = (isOpen: boolean) => reportOutcome('computer-view', desktop.setComputerViewOpen({ isOpen }));
    tell(true);
    return () => {
      // A user who comes back through the history has to take control again.
      computerOpening.update((last) => last && { ...last, takesControl: false });
      tell(false);
    };
  }, [desktop]);
  const isMounted = useIsMounted();
  if (isGone) return null;
  const close = () => {
    // A hand-back may succeed long after the user has gone on to another view.
    if (isMounted()) navigation.pop('overlay');
  };
  return <Desktop agent={agent} subagentId={link.params?.subagentId} close={close} />;
}

const headingOf = () => document.querySelector<HTMLElement>('.tamb-computer-overlay h1');

function Desktop({
  agent,
  subagentId,
  close,
}: Pick<ComputerParams, 'subagentId'> & { agent: AgentRow; close(): void }) {
  const say = useTranslate();
  const { name } = agent;
  const { foreverBox } = useClient();
  const view = useBoxStatusInput(agent.id);
  const { status } = useForeverBox(agent.id);
  const boxId = subagentId ?? agent.id;
  const { handoff } = useForeverBox(boxId);
  const screen = subagentId ? status?.monitors?.find((one) => one.subagentId === subagentId) : status;
  const url = view.hostPhase === 'asleep' || view.hostPhase === 'away' ? null : (screen?.vncUrl ?? null);
  const [frame, setFrame] = useState<HTMLElement | null>(null);
  const isComing = useScreenClaim(url, frame);
  const stream = useScreenStream({ agentId: agent.id, url: isComing ? null : url }, 'overlay');
  const wake = () => void foreverBox.ensure(agent.id, { demand: 'person' });
  useScreenRetry(view.isWakeFailed || view.isStatusUnavailable ? RETRIES.computer : null, wake);

  const opening = useStore(computerOpening);
  const [chosen, setChosen] = useState<{ opening: typeof opening; hasControl: boolean } | null>(null);
  const wantsControl = chosen?.opening === opening ? chosen.hasControl : opening?.takesControl === true;
  const setControl = (takes: boolean) => setChosen({ opening, hasControl: takes });
  const [areStepsShown, setStepsShown] = useState(true);
  const mainButton = useRef<HTMLButtonElement>(null);
  const teaching = useTeaching(agent.id, stream.page.ref, stream.isPainted);
  const { isRecording } = teaching;
  const hasControl = wantsControl || isRecording;
  const hasInput = hasControl && stream.isPainted;
  useEffect(() => {
    // Keys reach the screen only after a click. Until then, the space bar mustn't press "Stop controlling" or
    // "Discard".
    if (hasInput) headingOf()?.focus();
  }, [hasInput, isRecording]);

  useScreenFocusReport(hasInput);

  const handBack = useAction(async () => {
    await foreverBox.handBack(boxId, 'button');
    close();
  });
  const handsBack = handoff !== null && hasControl;
  const leave = () => {
    // Without having seen the screen, the user can't have done the step.
    if (handsBack && stream.isPainted)
      reportOutcome('forever-box', foreverBox.handBack(boxId, 'viewer-closed'));
    close();
  };
  // A Bot may ask for a step at any moment, and "Hand back" then appears where the user is about to press something
  // else.
  const { ref: handBackStillness, accepts: acceptsHandBack } = usePressGuard({ about: handoff?.requestId });
  const closing = usePressGuard({ about: handoff?.requestId });
  const handBackRef = useCallback(
    (button: HTMLButtonElement | null) => {
      if (handsBack) mainButton.current = button;
      return handBackStillness(button);
    },
    [handsBack, handBackStillness],
  );
  const closeLabel = say(handsBack && stream.isPainted ? text.closeAndHandBack : text.close);

  const buttons = (
    <>
      {handoff?.instruction && (
        <StepListToggle label={say(text.steps)} isShown={areStepsShown} onShownChange={setStepsShown} />
      )}
      {(isRecording || (!handoff && !subagentId)) && (
        <TeachButtons
          teaching={teaching}
          canStart={stream.isPainted}
          finishRef={mainButton}
          onStarted={() => setControl(true)}
          onFinished={close}
        />
      )}
      {!isRecording && (
        <Button
          ref={handsBack ? null : mainButton}
          variant={hasControl ? 'secondary' : 'primary'}
          onClick={() => setControl(!hasControl)}
        >
          {say(hasControl ? text.stopControl : text.takeControl)}
        </Button>
      )}
      {handoff && (
        <Button
          ref={handBackRef}
          variant={hasControl ? 'primary' : 'secondary'}
          isPending={handBack.isPending}
          onClick={(event) => acceptsHandBack(event) && handBack.dispatch()}
        >
          {say(text.handBack, { name })}
        </Button>
      )}
    </>
  );
  return (
    <KitDialog
      open
      className="tamb-computer-overlay"
      aria-label={say(text.computerOf, { name })}
      // Not a button: keys that come before the picture would press it.
      initialFocus={headingOf}
      disablePointerDismissal
      // Escape belongs to the remote screen, and with Shift leads out of it. Only a button ends the user's turn.
      onOpenChange={(_, change) => {
        if (hasInput && change.reason === 'escape-key') change.cancel();
      }}
      onClose={leave}
    >
      <header>
        <span aria-hidden>
          <AgentAvatar agent={agent} size="md" isStatic />
        </span>
        <h1 tabIndex={-1}>{say(text.computerOf, { name })}</h1>
        <Tooltip content={closeLabel}>
          <IconButton
            ref={closing.ref}
            icon="close"
            rounded
            size="lg"
            aria-label={closeLabel}
            onClick={(event) => (closing.accepts(event) ? leave() : close())}
          />
        </Tooltip>
      </header>
      {handoff?.instruction && areStepsShown && (
        <p className="tamb-computer-overlay__steps">
          <strong>{say(text.asksYou, { name })}</strong>
          <span dir="auto">{handoff.instruction}</span>
        </p>
      )}
      <DesktopScreen
        {...{ name, view, stream, hasControl }}
        url={isComing ? null : url}
        ref={setFrame}
        onWake={wake}
        onLeave={() => mainButton.current?.focus()}
      >
        {stream.size && !hasControl && <BotPointer agentId={boxId} size={stream.size} />}
        {isRecording && <div data-recording-frame="true" aria-hidden />}
      </DesktopScreen>
      {teaching.command.failure !== null && <p role="alert">{say(teachText.failed)}</p>}
      {handoff && handBack.failure !== null && <p role="alert">{say(text.handBackFailed)}</p>}
      <ComputerControlBar
        control={{
          state: !stream.isPainted ? 'no-picture' : hasControl ? 'in-control' : 'watching',
          buttons,
        }}
      />
    </KitDialog>
  );
}
