import type { AsyncTask } from '../../../contracts/coordinator/backgroundWork.ts';
import { RunStatusIcon, runStatusPresentation } from '../../chat/transcript/runStatus.tsx';
import { InfoPaneRowLead, InfoPaneRowText } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { formatRelativeTime } from '../../platform/messages/relativeTime.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { useListWindow } from '../../platform/useListWindow.ts';
import './backgroundTasks.css';
import { taskRowLabel } from './taskRowLabel.ts';

const ROW_PX = 48;
const GAP_PX = 2;
const PITCH_PX = ROW_PX + GAP_PX;

/** Stands in for rows that aren't drawn. A gap follows it as it does a row. */
const Spacer = ({ rowCount }: { rowCount: number }) =>
  rowCount > 0 && <li aria-hidden style={{ height: rowCount * PITCH_PX - GAP_PX }} />;

export interface TaskListWindowProps {
  /** The list begins at the very top of this element. */
  scrollEl: HTMLElement | null;
  tasks: readonly AsyncTask[];
}

export function TaskListWindow({ scrollEl, tasks }: TaskListWindowProps) {
  const nowMs = useNowMs();
  const rowCount = tasks.length;
  const { start, end } = useListWindow({ scrollEl, rowCount, rowPitchPx: PITCH_PX, leadingOffsetPx: 0 });
  return (
    <ul className="tamb-background-tasks" style={{ gap: GAP_PX }}>
      <Spacer rowCount={start} />
      {tasks.slice(start, end).map((task, at) => (
        <li
          key={`${task.kind}:${task.id}`}
          aria-posinset={start + at + 1}
          aria-setsize={rowCount}
          style={{ height: ROW_PX }}
        >
          <TaskFace task={task} nowMs={nowMs} />
        </li>
      ))}
      <Spacer rowCount={rowCount - end} />
    </ul>
  );
}

function TaskFace({ task, nowMs }: { task: AsyncTask; nowMs: number }) {
  const texts = useTexts();
  const { status, startedAtMs } = task;
  const age = formatRelativeTime(texts, startedAtMs, { nowMs });
  const isCutShort = status === 'stopped' || status === 'interrupted';
  return (
    <>
      <InfoPaneRowLead>
        <RunStatusIcon
          status={isCutShort ? 'running' : status === 'succeeded' ? 'done' : status}
          unfinished={isCutShort ? 'abandoned' : 'running'}
        />
      </InfoPaneRowLead>
      <InfoPaneRowText
        title={taskRowLabel(texts, task)}
        meta={`${texts.say(runStatusPresentation(status).label)} · ${age}`}
      />
    </>
  );
}
