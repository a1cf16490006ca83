import { isEmailAddress } from '../../foundation/validate/emailAddress.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { flag, matching, numberIn, where, wholeNumberIn } from '../checks/checks.ts';
import { airlineCode, airportCode, localDateTime } from '../checks/commonFields.ts';
import { type CommerceMoney, currencyCode, isIsoCurrency, minorDigitsOf } from '../money/money.ts';
import {
  CHARGE_KINDS,
  type OrderCharge,
  type OrderContact,
  type OrderFlight,
  type OrderGift,
  type OrderItem,
  type OrderPromo,
  PROMO_OUTCOMES,
  type ShipTo,
  splitShipTo,
} from './orderLines.ts';
import { OrderTextReader, type SitePolicy } from './orderTextReader.ts';
import { PURCHASE_LIMITS as limits } from './purchaseLimits.ts';

const { chars } = limits;
const finiteNumber = numberIn(-Number.MAX_VALUE);
const emailAddress = where(matching(/@/), isEmailAddress);
const phoneNumber = where(matching(/^\+[1-9][\d ().-]+$/), (phone) =>
  /^\d{7,15}$/.test(phone.replace(/\D/g, '')),
);

/** Reads the lines of an order, and of the purchase that reports on it. One reader for each read. */
export class PurchaseCardReader extends OrderTextReader {
  /** Set by the caller once it has read the total; money read after that must be in it. */
  currency: string | undefined;
  /** The amounts of discounts that came positive and were turned negative. */
  readonly flippedDiscounts: number[] = [];

  money(label: string, value: unknown): CommerceMoney | undefined {
    const given = this.record(label, value);
    if (!given) return undefined;
    const code =
      this.strict && typeof given.currency === 'string'
        ? given.currency.trim().toUpperCase()
        : given.currency;
    const amount = this.checked(
      `${label}.amount`,
      given.amount,
      finiteNumber,
      'a number as the page shows it, like 157.33',
    );
    const currency = this.checked(`${label}.currency`, code, currencyCode, 'a three-letter code like USD');
    if (amount === undefined || currency === undefined) return undefined;
    const problems = this.strict ? this.moneyProblems(label, { amount, currency }) : [];
    return problems.length === 0 ? { amount, currency } : this.refuse(...problems);
  }

  private moneyProblems(label: string, { amount, currency }: CommerceMoney): string[] {
    const problems: string[] = [];
    if (!isIsoCurrency(currency))
      problems.push(
        `${label}.currency "${currency}" isn't an ISO 4217 code; use the checkout's code, like USD or EUR.`,
      );
    if (this.currency !== undefined && currency !== this.currency)
      problems.push(`${label}.currency must be ${this.currency}, the total's currency.`);
    const digits = minorDigitsOf(currency);
    if (Number(amount.toFixed(digits)) !== amount)
      problems.push(
        `${label}.amount ${amount} has more decimals than ${currency} allows; use at most ${digits}.`,
      );
    return problems;
  }

  item(
    label: string,
    value: unknown,
    { detailMax = chars.detail, sites }: { detailMax?: number; sites?: SitePolicy } = {},
  ): OrderItem | undefined {
    const given = this.record(label, value);
    if (!given) return undefined;
    const title = this.displayText(`${label}.title`, given.title, chars.title, 'required', sites);
    const detail = this.displayText(`${label}.detail`, given.detail, detailMax, 'optional', sites);
    let amount = this.money(`${label}.amount`, given.amount);
    if (amount && amount.amount < 0) amount = this.refuse(`${label}.amount must be at least 0.`);
    const quantity = this.optionalQuantity(`${label}.quantity`, given.quantity);
    const imageUrl = this.picture(`${label}.imageUrl`, given.imageUrl);
    return title && amount ? withoutAbsent({ title, detail, quantity, amount, imageUrl }) : undefined;
  }

  charge(path: string, value: unknown): OrderCharge | undefined {
    const given = this.record(path, value);
    const kind = given && this.member(`${path}.kind`, given.kind, CHARGE_KINDS);
    if (!given || !kind) return undefined;
    const label = this.displayText(`${path}.label`, given.label, chars.label, 'required');
    const detail = this.displayText(`${path}.detail`, given.detail, chars.detail, 'optional');
    const money = this.money(`${path}.amount`, given.amount);
    if (!label || !money) return undefined;
    if (kind !== 'discount' && money.amount < 0)
      return this.refuse(
        `${path}.amount is negative on a ${kind} line; send money off as a discount line, and copy the ${kind} amount the checkout shows.`,
      );
    if (kind !== 'discount' || money.amount <= 0)
      return withoutAbsent({ kind, label, detail, amount: money });
    if (!this.strict) return this.refuse(`${path}.amount must be 0 or less for a discount.`);
    this.flippedDiscounts.push(money.amount);
    return withoutAbsent({ kind, label, detail, amount: { ...money, amount: -money.amount } });
  }

  shipToLine(value: unknown): ShipTo | undefined {
    const line = this.plainText('shipTo', value, chars.address, 'required', { symbols: '#' });
    if (line === undefined) return undefined;
    const shipTo = splitShipTo(line);
    if (!shipTo)
      return this.refuse(
        `shipTo must be the recipient's name, a comma, then the address, like "Robin Vale, 12 Alder Street, Springfield, OR 97477".`,
      );
    if (shipTo.name.length <= chars.shipName) return shipTo;
    return this.refuse(
      `shipTo's name before the first comma is ${shipTo.name.length} characters; keep it to ${chars.shipName}.`,
    );
  }

  flight(label: string, value: unknown): OrderFlight | undefined {
    const given = this.record(label, value);
    if (!given) return undefined;
    const errorsBefore = this.errors.length;
    const flightNumber = this.plainText(
      `${label}.flightNumber`,
      given.flightNumber,
      chars.flightNumber,
      'required',
    );
    const [origin, destination] = ['origin', 'destination'].map((field) =>
      this.checked(`${label}.${field}`, given[field], airportCode, 'a three-letter airport code like SFO'),
    );
    const [departsAt, arrivesAt] = ['departsAt', 'arrivesAt'].map((field) =>
      this.checked(
        `${label}.${field}`,
        given[field],
        localDateTime,
        'the local date and time, like 2026-11-20T08:05',
      ),
    );
    const durationMinutes = this.checked(
      `${label}.durationMinutes`,
      given.durationMinutes,
      wholeNumberIn(1, limits.maxFlightMinutes),
      'a whole number of minutes, more than 0',
    );
    const operatedBy =
      given.operatedBy === undefined
        ? undefined
        : this.checked(
            `${label}.operatedBy`,
            given.operatedBy,
            airlineCode,
            'a two-character airline code like LH',
          );
    if (!flightNumber || !origin || !destination || !departsAt || !arrivesAt || !durationMinutes)
      return undefined;
    if (this.errors.length > errorsBefore) return undefined;
    return withoutAbsent({
      flightNumber,
      origin,
      destination,
      departsAt,
      arrivesAt,
      durationMinutes,
      operatedBy,
    });
  }

  flights(value: unknown): OrderFlight[] | undefined {
    return this.optionalList('flights', value, (label, flight) => this.flight(label, flight), limits.flights);
  }

  /** Their names. */
  travelers(value: unknown): string[] | undefined {
    const readName = (label: string, name: unknown) =>
      this.plainText(label, name, chars.shipName, 'required');
    return this.optionalList('travelers', value, readName, limits.travelers);
  }

  contact(value: unknown): OrderContact | undefined {
    const given = this.record('contact', value, 'optional');
    if (!given) return undefined;
    const email = this.checked(
      'contact.email',
      given.email,
      emailAddress,
      'one email address, like robin@example.com',
    );
    const phone = this.checked(
      'contact.phone',
      given.phone,
      phoneNumber,
      'a phone number with country code, like +14155550100',
    );
    return email && phone ? { email, phone } : undefined;
  }

  promo(value: unknown): OrderPromo | undefined {
    const given = this.record('promo', value, 'optional');
    const outcome = given && this.member('promo.outcome', given.outcome, PROMO_OUTCOMES);
    if (!given || !outcome) return undefined;
    const note = this.displayText('promo.note', given.note, chars.promoNote, 'optional');
    if (outcome === 'none_worked') {
      if (given.saved === undefined && given.code === undefined) return withoutAbsent({ outcome, note });
      return this.refuse('A promo with outcome "none_worked" saved nothing; leave out saved and code.');
    }
    const code = this.plainText('promo.code', given.code, chars.promoCode, 'optional', { symbols: '_' });
    const saved = this.money('promo.saved', given.saved);
    if (saved && saved.amount <= 0) return this.refuse('promo.saved.amount must be more than 0.');
    return saved && withoutAbsent({ outcome, saved, code, note });
  }

  gift(value: unknown, isStoreOrder: boolean): OrderGift | undefined {
    if (value !== undefined && !isStoreOrder)
      return this.refuse(
        'gift is only for a store order that ships one gift; leave it out of a flight order and of separatePayments.',
      );
    const given = this.record('gift', value, 'optional');
    if (!given) return undefined;
    const recipientName = this.plainText(
      'gift.recipientName',
      given.recipientName,
      chars.shipName,
      'required',
    );
    const message = this.plainText('gift.message', given.message, chars.giftMessage, 'optional');
    const giftReceipt = this.checked('gift.giftReceipt', given.giftReceipt, flag, 'true or false');
    const deliverBy = this.optionalDate('gift.deliverBy', given.deliverBy);
    const arrivesBy = this.optionalDate('gift.arrivesBy', given.arrivesBy);
    if (!recipientName || giftReceipt === undefined) return undefined;
    return withoutAbsent({ recipientName, message, giftReceipt, deliverBy, arrivesBy });
  }
}
