import { cardListOf } from '../../card-formats/entryCards.ts';
import type { CardAsks } from '../scripted-bot/scriptFor.ts';
import { OrvoBotCartCheckoutStatus as Status } from '../../proto/duzaziru/v1/cart_pb.js';
import { noteCheckout } from '../cart/area.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { cardMessageOf } from './cardMessage.ts';
import { sayWithCards } from './cardScript.ts';
import { offerConnectors } from './connectorScript.ts';
import { cartOrderOf, productOrderOf } from './orders/askedOrders.ts';
import type { OrderDraft } from './orders/buyer.ts';
import { takeOrder } from './orders/takeOrder.ts';
import { shoppingShowcase } from './shoppingShowcase.ts';
import type { Scene } from './showcase.ts';

const saying =
  (words: string): Script =>
  (turn) =>
    turn.say(words, { pieces: 10 });

const buying =
  (orderOf: (prompt: string) => OrderDraft | undefined, note?: typeof noteCheckout): Script =>
  async (turn) => {
    const order = orderOf(turn.prompt.text);
    if (!order) {
      note?.(turn, 'free');
      return turn.say('I can’t tell what that costs in all.', { pieces: 5 });
    }
    note?.(turn, Status.AWAITING_PAYMENT);
    const isBought = await takeOrder(turn, order, { onPaid: () => note?.(turn, Status.PAYING) });
    note?.(turn, isBought ? 'bought' : 'free');
  };

/** How long the Bot is at the shops. */
const FILLING_MS = 1000;

/** A user who writes meanwhile, be it to call it off, gets no order: the next turn would wait behind it. */
const checkOutCart: Script = async (turn) => {
  const { rows } = turn.transcript.record;
  const from = rows.length;
  await turn.wait(FILLING_MS);
  if (rows.slice(from).some(({ entry }) => entry.role === 'user')) noteCheckout(turn, 'free');
  else await buying(cartOrderOf, noteCheckout)(turn);
};

const resolveDraft =
  (state: 'sent' | 'discarded'): Script =>
  (turn) => {
    const card = turn.transcript.record.rows
      .flatMap(({ entry }) => cardListOf(entry)?.items.map((item) => item.card) ?? [])
      .findLast((each) => each.kind === 'zell');
    if (card?.zell.view !== 'draft' || card.zell.state !== 'draft')
      return turn.say('There is no open draft.');
    const isPublic = state === 'sent' && card.zell.draft.type !== 'chat';
    const zell = { ...card.zell, state, ...(isPublic && { sentPostId: '1043' }) };
    return sayWithCards(
      turn,
      cardMessageOf([{ line: `The draft was ${state}`, card: { ...card, zell } }], 'Done.'),
    );
  };

/** What the buttons of the shopping and Zell cards send. */
export const shoppingAndZellAsks = (sceneOf: (variant: string) => Scene): CardAsks => [
  [/^Buy .+\nhttp/, buying(productOrderOf)],
  [/^Check out my shopping cart/, checkOutCart],
  [/^Stop the checkout of my shopping cart/, saying('All right, I left the checkout. Nothing was ordered.')],
  [/^Sum up the reviews/, saying('People praise the battery and the fit. A few find the case bulky.')],
  [
    /^Show me something like this for less/,
    (turn) => {
      const newest = turn.transcript.record.rows
        .flatMap(({ entry }) => cardListOf(entry)?.items.map(({ card }) => card) ?? [])
        .findLast((card) => card.kind === 'shopping');
      const shown = shoppingShowcase(sceneOf(newest?.products.length === 1 ? 'cheaper' : 'cheapest'));
      return sayWithCards(turn, cardMessageOf([shown], shown.lead));
    },
  ],
  [/^(Post my Zell draft|Send my (reply|message) to .+ on Zell)/, resolveDraft('sent')],
  [/^Discard this Zell draft/, resolveDraft('discarded')],
  [
    /^Connect my Zell account/,
    (turn) =>
      offerConnectors(turn, {
        says: 'Sign in to Zell here, then press “Follow” again.',
        offers: [{ connector: 'zell', reason: 'To follow people for you' }],
      }),
  ],
];
