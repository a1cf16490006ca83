import type { Routine } from '../../contracts/coordinator/routine.ts';
import { listenerSpecHasType, nextRunOf } from '../../foundation/model/schedules/routineTimes.ts';
import { dateText } from '../platform/messages/dateTexts.ts';
import { useTexts } from '../platform/messages/useTranslate.ts';
import { AutomationDetailRow } from './AutomationDetailRow.tsx';
import { text } from './messages.ts';
import type { Viewpoint } from './schedule/describeSchedule.ts';
import { WebhookCredentialRows } from './WebhookCredentialRows.tsx';

const SHOWN_RUNS = 3;

export interface RoutineDetailProps {
  agentId: string;
  routine: Routine;
  viewer: Viewpoint;
}

export function RoutineDetail({ agentId, routine, viewer }: RoutineDetailProps) {
  const { say, locale } = useTexts();
  const { referenceMs, timeZone } = viewer;
  const momentText = (atMs: number) => dateText(atMs, 'dateAndTime', locale, timeZone);
  const nextRunAt = nextRunOf(routine, referenceMs, timeZone);
  const datedRuns = routine.runs.flatMap(({ startedAt, ...run }) =>
    startedAt === undefined ? [] : { ...run, startedAt },
  );
  const hasWebhook = listenerSpecHasType(routine.trigger, 'webhook');
  return (
    <li className="tamb-routine-detail">
      <AutomationDetailRow label={say(text.instructions)}>
        <p dir="auto">{routine.prompt}</p>
      </AutomationDetailRow>
      {nextRunAt !== null && (
        <AutomationDetailRow label={say(text.nextRun)}>
          {routine.isEnabled ? momentText(nextRunAt) : say(text.paused)}
        </AutomationDetailRow>
      )}
      {/* A routine that was made anew under its id has another key. */}
      {hasWebhook && routine.viewerCapabilities?.canEdit !== false && (
        <WebhookCredentialRows key={routine.createdAt} agentId={agentId} automationId={routine.id} />
      )}
      {datedRuns.length > 0 && (
        <AutomationDetailRow label={say(text.recentRuns)}>
          {datedRuns.slice(0, SHOWN_RUNS).map(({ id, status, startedAt }) => (
            <p key={id}>{say(text.runLine, { time: momentText(startedAt), status })}</p>
          ))}
        </AutomationDetailRow>
      )}
    </li>
  );
}
