import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

/** The address of the user's Bots: the one in use, and one that is only held for them. */
export function useEmailInbox() {
  const { emailInboxes, orvoBotVault } = useClient();
  useEffect(() => void emailInboxes.load(), [emailInboxes]);
  const inboxes = useStoreSelector(emailInboxes.snapshots, shownValue);
  const status = useStoreSelector(emailInboxes.snapshots, (state) => state.status);
  return {
    status,
    inboxes,
    current: inboxes?.find(({ assigned }) => !assigned),
    held: inboxes?.find(({ assigned }) => assigned),
    async turnOn(username: string): Promise<void> {
      const { email } = await emailInboxes.create({ username, displayName: '' });
      emailInboxes.noteTurnedOn(email);
      // The vault keeps a login with the address.
      orvoBotVault.noteChanged();
    },
  };
}
