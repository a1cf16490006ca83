import type { BotMeeting } from '../../contracts/host/meetings.ts';
import { MeetingSites } from '../../foundation/model/meetings/meetingSites.ts';
import { isOver } from '../client/channels/botMeetings.ts';
import type { AgentRow } from '../client/roster/agentRow.ts';
import { canManageBot } from '../client/team/teamBotRules.ts';
import { useClient } from '../client/useClient.tsx';
import { KitMenu } from '../platform/app-kit/floating/KitMenu.tsx';
import { InfoPaneRow } from '../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTexts } from '../platform/messages/useTranslate.ts';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import type { Viewpoint } from '../routines/schedule/describeSchedule.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { MeetingCameraActionItem } from './MeetingCameraActionItem.tsx';
import './meetings.css';
import { describeMeetingStart, describeRecurringMeetingTime } from './meetingTimes.ts';
import { text } from './messages.ts';
import { useMeetingLeaveConfirm } from './useMeetingLeaveConfirm.ts';

const STATUS_TEXTS = new Map([
  ['JOINING', text.joining],
  ['LIVE', text.live],
]);

function whenOf(texts: Texts, meeting: BotMeeting, { referenceMs: nowMs, timeZone }: Viewpoint): string {
  const { repeat, isCalendarLinked, liveAtMs, requestedAtMs } = meeting;
  if (isOver(meeting)) return describeMeetingStart(texts, liveAtMs ?? requestedAtMs, { nowMs, timeZone });
  const status = STATUS_TEXTS.get(meeting.status);
  if (status) return texts.say(status);
  if (repeat) return describeRecurringMeetingTime(texts, repeat, timeZone);
  return texts.say(isCalendarLinked ? text.calendarLinked : text.scheduled);
}

interface MeetingRowProps {
  agent: AgentRow;
  meeting: BotMeeting;
  viewer: Viewpoint;
  rowKey?: string;
}

export function MeetingRow({ agent, meeting, viewer, rowKey }: MeetingRowProps) {
  const texts = useTexts();
  const { botMeetings } = useClient();
  const confirmLeave = useMeetingLeaveConfirm();
  const { meetingId, status, isOwn, isStartedByViewer } = meeting;
  const site = MeetingSites.providerNames.get(meeting.provider);
  const title = meeting.title ?? site ?? texts.say(text.untitled);
  const isInCall = STATUS_TEXTS.has(status);
  const mayLeave = isOwn || isStartedByViewer || canManageBot(agent);
  const leave = () => botMeetings.leave({ agentId: agent.id, meetingId });
  const actions = !isOver(meeting) && (
    <>
      <MeetingCameraActionItem agentId={agent.id} {...{ meeting, title, isStartedByViewer }} hasLeadingIcon />
      {mayLeave && (
        <KitMenu.Item
          tone="danger"
          leading={<Icon name={isInCall ? 'phone-off' : 'x'} />}
          onSelect={() => confirmLeave({ title, isScheduled: !isInCall, leave })}
        >
          {texts.say(isInCall ? text.quit : text.cancel)}
        </KitMenu.Item>
      )}
    </>
  );
  return (
    <InfoPaneRow
      {...(rowKey !== undefined && { rowKey })}
      lead={<Icon name="video-camera" className={isInCall ? 'tamb-meeting-live' : undefined} />}
      title={title}
      meta={[whenOf(texts, meeting, viewer), site !== title && site].filter(Boolean).join(' · ')}
      wrap="meta"
      actions={actions}
    />
  );
}
