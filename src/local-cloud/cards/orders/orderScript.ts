import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import type { Script } from '../../scripted-bot/turn.ts';
import { dateIn } from '../flights/timetable.ts';
import { flightOrderIn, stayOrderIn } from '../travelOrders.ts';
import type { Scene } from '../showcase.ts';
import { bookOrderIn } from './bookOrder.ts';
import type { OrderDraft } from './buyer.ts';
import { type OrderEnd, takeOrder } from './takeOrder.ts';

const euros = (amount: number) => ({ amount, currency: 'EUR' });

/** One approval for several shops. */
const cartOrderIn = (scene: Scene): OrderDraft => ({
  ...bookOrderIn(scene),
  merchant: { name: '2 stores', url: 'https://outfitters.example.test' },
  items: [],
  charges: [],
  requiresShipping: false,
  total: euros(131.4),
  bulkPayments: [
    {
      payee: 'Harbour Outfitters',
      memo: 'Waxed canvas day bag',
      amount: euros(74),
      site: 'https://outfitters.example.test/checkout',
    },
    {
      payee: 'Alder & Ash',
      memo: 'Pocket atlas, 2 stoneware mugs',
      amount: euros(57.4),
      site: 'https://alder.example.test/checkout',
    },
  ],
});

/** By the words after `order`. */
const FACES: Record<string, (scene: Scene) => OrderDraft> = {
  flight: flightOrderIn,
  stay: stayOrderIn,
  cart: cartOrderIn,
  gift: (scene) => ({
    ...bookOrderIn(scene),
    gift: {
      recipientName: 'Rhys Howell',
      message: 'For the train to Porto',
      giftReceipt: true,
      deliverBy: dateIn(9, scene.nowMs),
      arrivesBy: dateIn(7, scene.nowMs),
    },
    charges: [...bookOrderIn(scene).charges, { kind: 'discount', label: 'Promo code', amount: euros(-5) }],
    total: euros(52.4),
    promo: { outcome: 'applied', saved: euros(5), code: 'SPRING' },
  }),
  brief: (scene) => ({ ...bookOrderIn(scene), expiresAtMs: scene.nowMs + MINUTE_MS / 4 }),
  /** A price that can't be read: this mustn't be payable. */
  odd: (scene) => ({
    ...bookOrderIn(scene),
    charges: [{ kind: 'fee', label: 'Fee', amount: euros(Number.NaN) }],
  }),
};

const ENDS: Record<string, OrderEnd> = {
  unconfirmed: { outcome: 'unconfirmed' },
  failed: { outcome: 'failed', failure: 'unavailable', reason: 'It sold out during checkout' },
  challenge: { outcome: 'failed', failure: 'card_challenge' },
};

export const orderScript =
  (sceneOf: (variant: string) => Scene): Script =>
  async (turn) => {
    const words = turn.rest.split(/\s+/);
    const face = words.map((word) => FACES[word]).find(Boolean) ?? bookOrderIn;
    await takeOrder(turn, face(sceneOf('')), words.map((word) => ENDS[word]).find(Boolean));
  };
