import type { Client } from '../../../client/client.ts';
import type { DictationTarget } from '../../../client/speech/recording/dictationTypes.ts';
import { type ComposerClient, composerRegistryOf } from '../composerRegistry.ts';
import { deliverDictatedText, draftOf } from '../intake/fillComposer.ts';

/** Leads dictated words to the caret of the composer where the take began, or else to the end of its draft. */
export function createComposerTarget(client: ComposerClient & Pick<Client, 'dictation'>): DictationTarget {
  const wordsOf = (slotKey: string) => composerRegistryOf(client).fields.get(slotKey)?.dictated;
  return {
    begin: (slotKey) => wordsOf(slotKey)?.begin(),
    show: (slotKey, text) => wordsOf(slotKey)?.show(text),
    deliver(slotKey, text) {
      const { take } = client.dictation.snapshots.get();
      if (take && wordsOf(slotKey)?.write(text)) client.dictation.markDelivered(take.takeId);
      else deliverDictatedText(client, client.dictation, { text, fallbackSlotKey: slotKey });
    },
    countIn: (slotKey, text) => draftOf(client, slotKey).prompt.split(text).length - 1,
    end: (slotKey) => wordsOf(slotKey)?.end(),
  };
}
