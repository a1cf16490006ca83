import { useEffect, useState } from 'react';
import type { AgentActivity } from '../../../contracts/coordinator/serverAgentState.ts';
import { realClock } from '../../../foundation/clock.ts';
import type { NamedBot } from '../../../foundation/model/bots/agentDisplayName.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { useConnectorLookup } from '../../client/integrations/connectorLookup.ts';
import { KitShimmerText, KitTypingIndicator } from '../../platform/app-kit/status/activity.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useRosterBot } from '../entry-views/pieces/useRosterBot.ts';
import { rowMeasures } from '../entry-views/shell/rowMeasures.ts';
import './workingLine.css';
import { LEAST_SHOWN_MS, NO_ACTIVITY_DISPLAY, nextActivityDisplay } from './activityPace.ts';
import { ReaderSeats, useReaderSeats } from './ReaderSeats.tsx';
import { activityStatusTextOf, type WorkingLineFacts } from './workingLineText.ts';

export interface WorkingLineProps {
  activity: AgentActivity | null;
  /** The Bots at work: the chat's own, or members of the group. */
  members: readonly NamedBot[];
  readers?: readonly NamedBot[];
  mode: WorkingLineFacts['mode'];
  isAgentStatusOn?: boolean;
}

function usePacedActivity(activity: AgentActivity | null, isAgentStatusOn: boolean) {
  const [display, setDisplay] = useState(() =>
    nextActivityDisplay(NO_ACTIVITY_DISPLAY, activity, realClock.monotonicNow()),
  );
  useEffect(() => {
    const offer = (nowMs: number) =>
      setDisplay(nextActivityDisplay(display, activity, nowMs, Math.random, { isAgentStatusOn }));
    const nowMs = realClock.monotonicNow();
    offer(nowMs);
    if (!display.queued) return;
    const dueMs = display.shownAtMs + LEAST_SHOWN_MS + 1;
    const timer = createDelayPolicy({ name: 'working-line-offer', delayMs: Math.max(0, dueMs - nowMs) }).arm(
      () => offer(dueMs),
    );
    return () => timer.dispose();
  }, [display, activity, isAgentStatusOn]);
  return display;
}

/** Stands where the answer will, and says what is going on meanwhile. */
function WorkingLine({ activity, members, readers = [], mode, isAgentStatusOn = true }: WorkingLineProps) {
  const texts = useTexts();
  const { shown, phraseDraw } = usePacedActivity(activity, isAgentStatusOn);
  const targetAgentName = useRosterBot(shown?.target)?.name;
  const seats = useReaderSeats(readers);
  const isAtWork = members.length > 0 || shown !== null;
  const lookUp = useConnectorLookup();
  const facts = {
    ...{ activity: shown, members, readers, mode, phraseDraw, targetAgentName, isAgentStatusOn },
    connectorName: (service: string) => lookUp(service).name,
  };
  return (
    <div className="tamb-activity" style={{ height: rowMeasures.activityPx }} data-find-skip="">
      {isAtWork && <KitTypingIndicator variant={mode === 'typing' ? 'typing' : 'working'} />}
      <ReaderSeats {...seats} isEmphasized={!isAtWork} />
      <KitShimmerText>{activityStatusTextOf(texts, facts)}</KitShimmerText>
    </div>
  );
}

/** Starts the indicator anew each time that it moves to the leading place. */
export function PlacementKeyedIndicator({
  indicatorPlacement,
  ...props
}: WorkingLineProps & { indicatorPlacement: 'leading' | 'trailing' }) {
  const [kept, setKept] = useState({ placement: indicatorPlacement, id: 0 });
  if (kept.placement !== indicatorPlacement)
    setKept({ placement: indicatorPlacement, id: kept.id + Number(indicatorPlacement === 'leading') });
  return <WorkingLine key={kept.id} {...props} />;
}
