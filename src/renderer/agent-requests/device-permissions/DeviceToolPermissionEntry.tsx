import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { MessagesPermissionCard } from './MessagesPermissionCard.tsx';
import { text } from './messages.ts';
import { type DevicePermission, LivePermissionCard, PermissionOutcomeCard } from './permissionCards.tsx';

interface DeviceApp {
  name: MessageId;
  icon: IconName;
  isOnPhone?: true;
}

/** A tool's id names its app, such as "ios_read_calendar", which a Mac serves too. */
const APPS = new Map<string, DeviceApp>([
  ['notes', { name: text.notes, icon: 'file-text' }],
  ['reminders', { name: text.reminders, icon: 'list-checks' }],
  ['calendar', { name: text.calendar, icon: 'calendar' }],
  ['contacts', { name: text.contacts, icon: 'people' }],
  ['location', { name: text.location, icon: 'map-pin' }],
  ['mail', { name: text.mail, icon: 'mail' }],
  ['health', { name: text.health, icon: 'device-mobile', isOnPhone: true }],
  ['home', { name: text.home, icon: 'device-mobile', isOnPhone: true }],
  ['alarms', { name: text.alarms, icon: 'device-mobile', isOnPhone: true }],
]);

const wordsOf = (toolId: string) => toolId.split(/[^a-z]+/);

function devicePermissionOf({ message: { permission } }: SendMessageEntry): DevicePermission | null {
  if (!isUnknownRecord(permission)) return null;
  const { toolId = 'messages', status, superseded, machineLabel } = permission;
  if (typeof toolId !== 'string' || typeof status !== 'string') return null;
  return {
    toolId,
    status,
    superseded: superseded === true,
    ...(typeof machineLabel === 'string' && { machineLabel }),
  };
}

export function DeviceToolPermissionEntry({ entry }: CardViewProps<SendMessageEntry>) {
  const permission = devicePermissionOf(entry);
  if (!permission) return <UnknownMessageRow entry={entry} />;
  return (
    <RequestEntry entry={entry}>
      {wordsOf(permission.toolId).includes('messages') ? (
        <MessagesPermissionCard entry={entry} permission={permission} />
      ) : (
        <DeviceToolCard permission={permission} />
      )}
    </RequestEntry>
  );
}

function DeviceToolCard({ permission: { toolId, status, superseded } }: { permission: DevicePermission }) {
  const say = useTranslate();
  const words = wordsOf(toolId);
  const app = words.flatMap((word) => APPS.get(word) ?? [])[0];
  const isOnPhone = !app || app.isOnPhone || words[0] === 'mobile';
  const name = say(app?.name ?? text.phone);
  const icon = app?.icon ?? 'device-mobile';
  if (status === 'granted' || superseded)
    return (
      <PermissionOutcomeCard
        name={name}
        icon={<Icon name={icon} aria-hidden />}
        status={say(status === 'granted' ? text.permissionGiven : text.askedAgain)}
      />
    );
  const title = app ? say(text.title, { name }) : say(text.phoneTitle);
  if (!isOnPhone) return <LivePermissionCard {...{ toolId, icon, title }} />;
  return (
    <RequestCard {...{ icon, title }} isWaiting={false}>
      <RequestText>{say(text.onPhone)}</RequestText>
    </RequestCard>
  );
}
