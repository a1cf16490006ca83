import type { Client } from '../../../client/client.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { composerRegistryOf } from '../composerRegistry.ts';
import { draftOf } from './fillComposer.ts';

/**
 * Sends a prompt once the files that are on their way to its composer have come: at once where there are none. It
 * stays with the user who writes on meanwhile, or one of whose files isn't taken.
 */
export function sendAfterFiles(
  client: Pick<Client, 'accountScope' | 'drafts' | 'composingPresence'>,
  slotKey: string,
  send: () => void,
): void {
  const { intakes, waitingPrompts } = composerRegistryOf(client);
  const intake = intakes.get(slotKey);
  if (!intake) return send();
  // Whoever presses twice means one prompt.
  if (waitingPrompts.has(slotKey)) return;
  waitingPrompts.add(slotKey);
  const account = client.accountScope();
  const { prompt } = draftOf(client, slotKey);
  const follow = async () => {
    const haveCome = await intake;
    waitingPrompts.delete(slotKey);
    if (haveCome && !account.aborted && draftOf(client, slotKey).prompt === prompt)
      sendAfterFiles(client, slotKey, send);
  };
  reportOutcome('composer-files', follow());
}
