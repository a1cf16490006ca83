import { expect, test } from 'vitest';
import { ORDER_CANCEL_ANSWER, ORDER_CONFIRM_ANSWER } from '../../../card-formats/orders/orderAnswer.ts';
import { sampleCards } from '../../../card-formats/samples/sampleCards.ts';
import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { CartLine } from '../../../contracts/host/cartItem.ts';
import { prompt, sent } from '../../chat/rows/testing/sampleEntries.ts';
import { cancelCheckout } from './cancelCheckout.ts';
import { cartCheckoutPromptOf } from './checkoutPrompt.ts';

const held = (store: string) =>
  ({
    item: { store: { name: store, siteUrl: `https://${store.toLowerCase()}.test` } },
    checkout: { startedAtMs: 1000, status: 'pending', isLocked: true },
  }) as CartLine;

const order = (
  more: Partial<SendMessageEntry> = {},
  merchant: object = { name: 'Alder' },
): SendMessageEntry =>
  sent(
    'order',
    { type: 'widget', widget: { order: { orderId: 'order-1', merchant } } },
    { timestampMs: 2000, ...more },
  );
const report = (outcome: string) =>
  sent('report', {
    type: 'text',
    content: '',
    cards: { start: 0, items: [{ card: { ...sampleCards.purchase, outcome } }] },
  });
const books = { name: 'Books', url: 'https://books.test/pay' };
const paid = order({ respondedValue: ORDER_CONFIRM_ANSWER });
const cancelled = order({ respondedValue: ORDER_CANCEL_ANSWER });

const request = prompt('request', { content: cartCheckoutPromptOf([]), timestampMs: 1500 });

type Answer = 'taken' | 'refused' | 'lost';

/** `entries` is the conversation before the order is answered, `answer` the reply and the order after it. */
async function cancelling(
  lines: CartLine[],
  entries: SendMessageEntry[],
  answer?: [Answer, SendMessageEntry],
  whenTold = entries,
  asked: readonly TranscriptEntry[] = [request],
): Promise<string> {
  const steps: string[] = [];
  const problem = await cancelCheckout(lines, {
    agentId: 'bot',
    source: {
      async getAgentTranscriptTail() {
        const isAnswered = steps.includes('order answered') && answer;
        const now = isAnswered ? [answer[1]] : steps.includes('Bot told') ? whenTold : entries;
        return { entries: [...asked, ...now] as never, ordered: { epoch: '', sequence: 1, replicaKey: '' } };
      },
      async respondToWidget({ entryId, value }) {
        expect([entryId, value]).toEqual(['order', ORDER_CANCEL_ANSWER]);
        steps.push('order answered');
        if (answer?.[0] === 'lost') throw new Error('lost');
        return { accepted: answer?.[0] === 'taken' };
      },
    },
    startedCheckouts: async () => [{ id: 'checkout', sessionId: '' }],
    async callOff() {},
    async tellBot() {
      steps.push('Bot told');
      return true;
    },
    async free(ids) {
      expect(ids).toEqual(['checkout']);
      steps.push('freed');
      return { kind: 'landed' };
    },
    onOrderCancelled() {},
  });
  return [...steps, ...(problem ? [problem] : [])].join(', ');
}

test.each<[string, SendMessageEntry[], [Answer, SendMessageEntry] | undefined, string]>([
  ['its order is open', [order()], ['taken', cancelled], 'order answered, freed'],
  ['only the reply is lost', [order()], ['lost', cancelled], 'order answered, freed'],
  ['the answer doesn’t arrive', [order()], ['lost', order()], 'order answered, failed'],
  ['another window has paid', [order()], ['refused', paid], 'order answered, paid'],
  ['its order is paid', [paid], undefined, 'paid'],
  ['the payment has failed', [paid, report('failed')], undefined, 'Bot told, freed'],
  ['its order was just bought', [paid, report('placed')], undefined, 'paid'],
  ['only another shop’s order has come', [order({}, books)], undefined, 'Bot told, freed'],
  [
    'another shop’s order is paid',
    [order({ respondedValue: ORDER_CONFIRM_ANSWER }, books)],
    undefined,
    'Bot told, freed',
  ],
  [
    'its order names the shop by its site',
    [order({}, { name: 'Alder & Ash Ltd', url: 'https://pay.alder.test/1' })],
    ['taken', cancelled],
    'order answered, freed',
  ],
  ['no order has come yet', [], undefined, 'Bot told, freed'],
  ['only an older order is open', [order({ timestampMs: 500 })], undefined, 'Bot told, freed'],
])('when %s, cancelling a checkout gives “$3”', async (_, before, answer, want) => {
  expect(await cancelling([held('Alder')], before, answer)).toBe(want);
});

test('an order that arrives while the Bot is being told of the cancellation is cancelled too', async () => {
  expect(await cancelling([held('Alder')], [], ['taken', cancelled], [order()])).toBe(
    'Bot told, order answered, freed',
  );
});

test('an existing order is cancelled, and the Bot told too, if it hasn’t seen the checkout request yet', async () => {
  expect(await cancelling([held('Alder')], [order()], ['taken', cancelled], [order()], [])).toBe(
    'order answered, Bot told, freed',
  );
});

test('the Bot is told to stop before it goes on to the next of several shops', async () => {
  expect(await cancelling([held('Alder'), held('Harbour')], [order()], ['taken', cancelled])).toBe(
    'order answered, Bot told, freed',
  );
});
