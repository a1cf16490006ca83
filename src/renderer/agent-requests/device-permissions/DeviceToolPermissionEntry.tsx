import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { MessagesPermissionCard } from './MessagesPermissionCard.tsx';
import { text } from './messages.ts';
import { type DevicePermission, LivePermissionCard, PermissionOutcomeCard } from './permissionCards.tsx';

/** By the app that a tool's id begins with. Every other tool is a phone's. */
const MAC_APPS = new Map<string, { name: MessageId; icon: IconName }>([
  ['notes', { name: text.notes, icon: 'file-text' }],
  ['reminders', { name: text.reminders, icon: 'list-checks' }],
  ['calendar', { name: text.calendar, icon: 'calendar' }],
  ['contacts', { name: text.contacts, icon: 'people' }],
  ['location', { name: text.location, icon: 'map-pin' }],
  ['mail', { name: text.mail, icon: 'mail' }],
]);

/** A Mac serves these three apps under the ids of the phone's tools. */
const SHARED_TOOL = /^ios_(?:read|write)_(calendar|reminders|contacts)$/;

const appOf = (toolId: string) =>
  SHARED_TOOL.exec(toolId)?.[1] ??
  toolId.replace(/^mac[._-]((read|write|draft|send)_)?/, '').split(/[._-]/, 1)[0] ??
  '';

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
      {appOf(permission.toolId) === 'messages' ? (
        <MessagesPermissionCard entry={entry} permission={permission} />
      ) : (
        <DeviceToolCard permission={permission} />
      )}
    </RequestEntry>
  );
}

function DeviceToolCard({ permission: { toolId, status, superseded } }: { permission: DevicePermission }) {
  const say = useTranslate();
  const app = MAC_APPS.get(appOf(toolId));
  const [name, icon] = app ? [say(app.name), app.icon] : [visibleLineOf(toolId), 'device-mobile' as const];
  if (status === 'granted' || superseded)
    return (
      <PermissionOutcomeCard
        name={name}
        icon={<Icon name={icon} aria-hidden />}
        status={say(status === 'granted' ? text.permissionGiven : text.askedAgain)}
      />
    );
  const title = say(text.title, { name });
  if (app) return <LivePermissionCard {...{ toolId, icon, title }} />;
  return (
    <RequestCard {...{ icon, title }} isWaiting={false}>
      <RequestText>{say(text.onPhone)}</RequestText>
    </RequestCard>
  );
}
