import type { BotMeeting } from '../../contracts/host/meetings.ts';
import { OrvoBotMeetingSettingsState } from '../../foundation/model/meetings/meetingSettings.ts';
import { useShowToast } from '../client/notices/Toasts.tsx';
import { useClient } from '../client/useClient.tsx';
import { KitMenu } from '../platform/app-kit/floating/KitMenu.tsx';
import { captureError } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

interface MeetingCameraActionItemProps {
  agentId: string;
  meeting: Pick<BotMeeting, 'meetingId' | 'status' | 'settings'>;
  title: string;
  isStartedByViewer: boolean;
  hasLeadingIcon?: boolean;
}

export function MeetingCameraActionItem(props: MeetingCameraActionItemProps) {
  const { agentId, meeting, title, isStartedByViewer, hasLeadingIcon = false } = props;
  const { meetingId, status, settings } = meeting;
  const say = useTranslate();
  const showToast = useShowToast();
  const { botMeetings } = useClient();
  const isOn = OrvoBotMeetingSettingsState.isOn(settings, 'shouldCameraOn');
  const change = { shouldCameraOn: !isOn };
  const isRefused = OrvoBotMeetingSettingsState.refusedInCall(status, settings, change) !== undefined;
  const reason = isStartedByViewer ? isRefused && text.rejoinToTurnOn : text.onlyStarter;
  const toggle = () =>
    botMeetings.updateSettings({ meetingId, agentId, settings: change }).catch((error: unknown) => {
      captureError(error, { area: 'meetings', level: 'warning' });
      showToast({ kind: 'error', text: say(text.cameraFailed, { title }) });
    });
  return (
    <KitMenu.Item
      leading={hasLeadingIcon && <Icon name="video-camera" />}
      description={reason && say(reason)}
      disabled={reason !== false}
      onSelect={() => void toggle()}
    >
      {say(isOn ? text.turnOffCamera : text.turnOnCamera)}
    </KitMenu.Item>
  );
}
