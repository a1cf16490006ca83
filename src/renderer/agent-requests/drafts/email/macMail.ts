import type { Machine } from '../../../../contracts/host/machines.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { HelperGrantStates } from '../../../computer/permissions/helperGrants.tsx';
import { text } from './messages.ts';

export interface MacMailFacts {
  /** The Mac that sends the mail, if it is this computer. */
  machine: Machine | 'other-mac' | 'checking';
  isEnabled: boolean | undefined;
  /** What macOS lets the app do with Mail. Undefined until it is known. */
  grants: HelperGrantStates | undefined;
}

export interface MacMailNote {
  note?: MessageId;
  canSend: boolean;
  offersSetup?: boolean;
}

export function macMailNoteOf({ machine, isEnabled, grants }: MacMailFacts): MacMailNote {
  if (machine === 'checking') return { canSend: false };
  if (machine === 'other-mac') return { note: text.otherMac, canSend: false };
  if (!machine.connected) return { note: text.openOnMac, canSend: false };
  if (isEnabled === undefined) return { canSend: false };
  if (!isEnabled) return { note: text.isOff, canSend: false, offersSetup: true };
  if (!grants) return { canSend: true };
  return grants.automation === 'ready' && grants.accessibility === 'ready'
    ? { note: text.thisMac, canSend: true }
    : { note: text.needsSetup, canSend: true, offersSetup: true };
}

/** What the Mac reports of a send that didn't simply go out. */
export const MAC_MAIL_OUTCOMES = new Map<string, MessageId>([
  ['admin_disabled', text.adminOff],
  ['mac_offline', text.macOffline],
  ['opened', text.opened],
  ['opened_not_set_up', text.openedNotSetUp],
  ['opened_bcc_unchecked', text.openedBccUnchecked],
  ['opened_bcc_added', text.openedBccAdded],
  ['opened_changed', text.openedChanged],
  ['opened_no_subject', text.openedNoSubject],
  ['opened_in_background', text.openedInBackground],
  ['opened_same_subject', text.openedSameSubject],
  ['in_outbox', text.inOutbox],
  ['sent_changed', text.sentChanged],
  ['unconfirmed', text.unconfirmed],
]);
