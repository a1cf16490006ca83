import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import type { Client } from '../../client/client.ts';
import { createLocalAnswersStore } from '../../client/answers/localAnswers.ts';
import { createImageMarkup } from './imageMarkup.ts';

test('marks on a picture that is still being sent move along to its final address', async () => {
  const rowOf = (file_path: string) => ({ kind: 'user-attachment', clientNonce: 'n', file_path });
  const transcript = createCell({ entries: [rowOf('/staged/1'), rowOf('/staged/2')] });
  const asked: string[] = [];
  const client = {
    localAnswers: createLocalAnswersStore(),
    transcript: { conversationFor: () => transcript, stagedSources: { stagedSourceFor: () => undefined } },
    roster: { snapshots: createCell({ agentsById: new Map() }) },
    accountSlot: createCell('ada'),
    boxHostPhase: { comingUp: createCell({ isComingUp: false }) },
    desktop: { resolveAttachmentMedia: async ({ source }: { source: string }) => void asked.push(source) },
  } as unknown as Client;
  const { storeFor, loadImage } = createImageMarkup(client);
  const store = storeFor('bot');
  const target = { scope: 'bot', source: '/staged/2' };
  const leave = store.enter(target);
  const pin = { kind: 'pin', point: { x: 0, y: 0 }, hue: '#000000', comment: 'A hat' } as const;
  store.add(pin);

  transcript.set({ entries: [rowOf('/home/1'), rowOf('/home/2')] });
  await loadImage(target);
  expect(asked).toEqual(['/home/2']);
  leave();
  expect(store.read().images).toEqual([{ source: '/home/2', marks: [pin] }]);
});
