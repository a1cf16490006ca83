import type { MessagesGrant } from '../../../contracts/host/methods/devicePermissions.ts';
import type { useMessagesAccessSnapshot } from '../../client/integrations/useMessagesAccess.ts';

export type MessagesState = NonNullable<ReturnType<typeof useMessagesAccessSnapshot>>;

export type MessagesConnection =
  /** `set-up`: the user has chosen nothing that Bots may do. */
  { kind: 'connected' | 'set-up' } | { kind: 'connect' | 'open-settings'; grant: MessagesGrant };

/** What the user's choices still need. Full Disk Access can only be given in the system's settings. */
export function messagesConnectionOf({
  capabilities: { read, send },
  permissions: { fullDiskAccess, automation },
}: MessagesState): MessagesConnection {
  if (!read && !send) return { kind: 'set-up' };
  if (read && !fullDiskAccess) return { kind: 'open-settings', grant: 'fullDiskAccess' };
  if (send && automation !== 'granted')
    return { kind: automation === 'denied' ? 'open-settings' : 'connect', grant: 'automation' };
  return { kind: 'connected' };
}
