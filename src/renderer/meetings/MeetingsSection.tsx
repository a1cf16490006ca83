import { useId } from 'react';
import type { BotMeeting, BotMeetings } from '../../contracts/host/meetings.ts';
import { isOver } from '../client/channels/botMeetings.ts';
import type { AgentRow } from '../client/roster/agentRow.ts';
import { InfoPaneEmptyMarker } from '../platform/app-kit/info-pane/emptyStates.tsx';
import {
  InfoPaneCardList,
  InfoPaneSection,
  InfoPaneShowMoreButton,
} from '../platform/app-kit/info-pane/sections.tsx';
import { useReconciledCount } from '../platform/app-kit/info-pane/useReconciledCount.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useViewpoint } from '../routines/useViewpoint.ts';
import { MeetingRow } from './MeetingRow.tsx';
import { text } from './messages.ts';
import { useBotMeetings } from './useBotMeetings.ts';

const PAGE_SIZE = 8;

/** The tab of the info pane with the meetings that a Bot attends, and those it has attended. */
export function MeetingsSection({ agent }: { agent: AgentRow }) {
  return useBotMeetings(agent).panel({
    value: (known) => <MeetingLists agent={agent} known={known} />,
  });
}

function MeetingLists({ agent, known }: { agent: AgentRow; known: BotMeetings }) {
  const say = useTranslate();
  const meetings = (known.visible ? known.meetings : []).toSorted(
    (one, other) => other.requestedAtMs - one.requestedAtMs,
  );
  const coming = meetings.filter((meeting) => !isOver(meeting));
  // A cancelled meeting has no time at which the Bot came.
  const past = meetings.filter((meeting) => isOver(meeting) && meeting.liveAtMs !== undefined);
  if (coming.length + past.length === 0) return <InfoPaneEmptyMarker>{say(text.empty)}</InfoPaneEmptyMarker>;
  return (
    <>
      {coming.length > 0 && <MeetingList agent={agent} heading={say(text.comingUp)} meetings={coming} />}
      {past.length > 0 && <MeetingList agent={agent} heading={say(text.past)} meetings={past} />}
    </>
  );
}

interface MeetingListProps {
  agent: AgentRow;
  heading: string;
  meetings: readonly BotMeeting[];
}

function MeetingList({ agent, heading, meetings }: MeetingListProps) {
  const say = useTranslate();
  const headingId = useId();
  const viewer = useViewpoint();
  const { count, setCount } = useReconciledCount(
    meetings.map(({ meetingId }) => meetingId),
    PAGE_SIZE,
    agent.id,
  );
  return (
    <InfoPaneSection heading={heading} headingId={headingId}>
      <InfoPaneCardList labelledBy={headingId}>
        {meetings.slice(0, count).map((meeting) => (
          <MeetingRow key={meeting.meetingId} {...{ agent, meeting, viewer }} />
        ))}
      </InfoPaneCardList>
      {meetings.length > count && (
        <div className="tamb-info-more">
          <InfoPaneShowMoreButton onClick={() => setCount(count + PAGE_SIZE)}>
            {say(text.showMore)}
          </InfoPaneShowMoreButton>
        </div>
      )}
    </InfoPaneSection>
  );
}
