import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import type { Routine } from '../../contracts/coordinator/routine.ts';
import { taskOfSession } from '../../foundation/model/bots/sessionIds.ts';
import { routineKeyOf } from '../client/activity/runFlights.ts';
import { useToastOnceClosed } from '../client/notices/useToastOnceClosed.ts';
import { useClient } from '../client/useClient.tsx';
import { KitSwitch } from '../platform/app-kit/fields/KitSwitch.tsx';
import { InfoPaneRow } from '../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { KitSpinner } from '../platform/app-kit/status/activity.tsx';
import { KitText } from '../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import { RoutineDetail } from './RoutineDetail.tsx';
import { RoutineMenuItems } from './RoutineMenuItems.tsx';
import './routines.css';
import type { Viewpoint } from './schedule/describeSchedule.ts';
import { describeRoutineTrigger } from './triggers/describeRoutineTrigger.ts';
import { TriggerIcon } from './triggers/TriggerIcon.tsx';
import { useRoutineEnabledToggle } from './useRoutineEnabledToggle.ts';

export interface RoutineRowProps {
  agentId: string;
  routine: Routine;
  viewer: Viewpoint;
  rowKey: string;
  accessory?: ReactNode;
  extraMenu?: ReactNode;
  onSwitch(): void;
  /** A routine is edited by asking its Bot. */
  onSeedPrompt(prompt: string): void;
}

/** The openings that have already led to their row. */
const settledOpenings = new WeakSet<object>();

type RoutineFailure = 'resume' | 'pause' | 'run';

function RoutineFailureBanner({ failure }: { failure: RoutineFailure }) {
  const say = useTranslate();
  return (
    <li className="tamb-routine-failure">
      <KitText as="p" level="label" role="alert">
        {say(text[failure])}
      </KitText>
    </li>
  );
}

/** A routine, and beneath it what has just failed and, when it is opened, its details. */
export function RoutineRow(props: RoutineRowProps) {
  const { agentId, routine, viewer, rowKey, accessory, extraMenu, onSwitch, onSeedPrompt } = props;
  const texts = useTexts();
  const { automations, selection } = useClient();
  const named = { agentId, automationId: routine.id };
  const key = routineKeyOf(named);
  const opened = useStoreSelector(automations.opened, (one) =>
    one !== null && routineKeyOf(one) === key ? one : null,
  );
  const isOpen = opened !== null;
  // A row that comes back with its tab isn't revealed again.
  const isRevealing = useMemo(() => opened?.request !== undefined && !settledOpenings.has(opened), [opened]);
  const phase = useStoreSelector(automations.flights, (flights) => flights.get(key)?.phase);
  const [failure, setFailure] = useState<RoutineFailure | null>(null);
  const toastOnceClosed = useToastOnceClosed();
  const noteFailure = (next: RoutineFailure | null) => {
    setFailure(next);
    if (next) toastOnceClosed(texts.say(text[next]), routine.name);
  };
  const { isEnabled, toggle } = useRoutineEnabledToggle(
    key,
    routine.isEnabled,
    (next) => automations.setEnabled(named, next),
    noteFailure,
  );
  const row = useRef<HTMLLIElement>(null);
  useEffect(() => {
    if (!opened) return;
    const isFromElsewhere = opened.request !== undefined && !settledOpenings.has(opened);
    settledOpenings.add(opened);
    row.current?.scrollIntoView({ block: 'nearest' });
    // A link to one of its fields moves the focus there.
    if (!isFromElsewhere || opened.target) return;
    // What was focused before may have gone with the tab that this one has replaced.
    const frame = requestAnimationFrame(() => row.current?.querySelector('button')?.focus());
    return () => cancelAnimationFrame(frame);
  }, [opened]);
  const isRunning = phase === 'awaiting' || phase === 'running';
  const run = () => {
    setFailure(null);
    const sessionId = selection.readCurrentSessionId();
    const isFromThread = selection.readCurrentAgentId() === agentId && taskOfSession(sessionId) !== null;
    automations.runNow(named, isFromThread ? sessionId : undefined).catch(() => noteFailure('run'));
  };
  return (
    <>
      <InfoPaneRow
        ref={row}
        {...{ rowKey, accessory, isRevealing }}
        lead={isRunning ? <KitSpinner size="sm" /> : <TriggerIcon routine={routine} />}
        title={routine.name}
        meta={isRunning ? texts.say(text.running) : describeRoutineTrigger(texts, routine, viewer)}
        wrap="meta"
        isExpanded={isOpen}
        onOpen={() => automations.opened.set(isOpen ? null : named)}
        toggle={
          <KitSwitch
            // A paused routine goes to the end, and the next one comes under the pointer.
            data-toggles="routine"
            isChecked={isEnabled}
            isDisabled={routine.viewerCapabilities?.canToggle === false}
            label={routine.name}
            onToggle={(next) => {
              onSwitch();
              void toggle(next);
            }}
          />
        }
        actions={
          <RoutineMenuItems
            {...{ agentId, routine, onSeedPrompt }}
            isRunning={phase !== undefined}
            onRun={run}
          >
            {extraMenu}
          </RoutineMenuItems>
        }
      />
      {failure && <RoutineFailureBanner failure={failure} />}
      {isOpen && <RoutineDetail {...{ agentId, routine, viewer }} />}
    </>
  );
}
