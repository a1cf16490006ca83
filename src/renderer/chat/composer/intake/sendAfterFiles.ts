import type { Client } from '../../../client/client.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { composerRegistryOf } from '../composerRegistry.ts';
import { draftOf } from './fillComposer.ts';

/**
 * Sends a prompt once the files on their way to its composer have come, or at once if there are none. The prompt stays
 * in the composer if the user writes on meanwhile, or if one of its files isn't taken.
 */
export function sendAfterFiles(
  client: Pick<Client, 'accountScope' | 'drafts' | 'composingPresence'>,
  slotKey: string,
  send: () => void,
): void {
  const { intakes, waitingPrompts } = composerRegistryOf(client);
  const intake = intakes.get(slotKey);
  if (!intake) return send();
  const isFollowed = waitingPrompts.get().has(slotKey);
  const { prompt } = draftOf(client, slotKey);
  waitingPrompts.update((all) => new Map(all).set(slotKey, { prompt, send }));
  // A user who presses twice means one prompt, as it is at the last press.
  if (isFollowed) return;
  const account = client.accountScope();
  const follow = async () => {
    const haveCome = await intake;
    const waiting = waitingPrompts.get().get(slotKey);
    waitingPrompts.update((all) => new Map([...all].filter(([key]) => key !== slotKey)));
    if (haveCome && !account.aborted && draftOf(client, slotKey).prompt === waiting?.prompt)
      sendAfterFiles(client, slotKey, waiting.send);
  };
  reportOutcome('composer-files', follow());
}
