import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { numberIn } from '../checks/checks.ts';
import { count } from '../checks/commonFields.ts';
import { type Need, StrictReader, unlessEmpty } from '../checks/strictReader.ts';
import { type CommerceMoney, currencyCode, isIsoCurrency } from '../money/money.ts';
import type { OptionPick } from './foldOptions.ts';
import {
  AVAILABILITIES,
  type Brand,
  type ProductLink,
  type ProductOption,
  type ProductReason,
  type ProductSpec,
  type ProductVariant,
  type Rating,
  REASON_TONES,
  SHOPPING_LIMITS as limits,
  type ShoppingOffer,
} from './product.ts';

type TextClass = keyof typeof limits.chars;

/** Reads the small records of which a product is made. */
export class ProductPartsReader extends StrictReader {
  /** The fields of one record by name, so that each path is spelled once. */
  protected fieldsOf(label: string, value: unknown, need: Need = 'required') {
    const given = this.record(label, value, need);
    if (!given) return undefined;
    return {
      given,
      text: (name: string, size: TextClass, fieldNeed: Need = 'optional') =>
        this.text(`${label}.${name}`, given[name], limits.chars[size], fieldNeed),
      url: (name: string, fieldNeed: Need = 'optional') =>
        this.url(`${label}.${name}`, given[name], fieldNeed),
    };
  }

  money(label: string, value: unknown): CommerceMoney | undefined {
    const given = this.record(label, value);
    if (!given) return undefined;
    const amount = this.checked(`${label}.amount`, given.amount, numberIn(0), 'a number of at least 0');
    const currency = this.checked(
      `${label}.currency`,
      given.currency,
      currencyCode,
      'a three-letter code like USD',
    );
    if (this.strict && currency && !isIsoCurrency(currency))
      return this.refuse(
        `${label}.currency "${currency}" isn't an ISO 4217 code; use one like USD, EUR or CNY.`,
      );
    return amount !== undefined && currency ? { amount, currency } : undefined;
  }

  count(label: string, value: unknown): number | undefined {
    return value === undefined ? undefined : this.checked(label, value, count, 'a whole number');
  }

  rating(label: string, given: unknown): Rating | undefined {
    const fields = this.fieldsOf(label, given, 'optional');
    const value = fields && this.checked(`${label}.value`, fields.given.value, numberIn(0, 5), 'from 0 to 5');
    if (!fields || value === undefined) return undefined;
    return withoutAbsent({
      value,
      count: this.count(`${label}.count`, fields.given.count),
      source: fields.text('source', 'short'),
    });
  }

  brand(label: string, value: unknown): Brand | undefined {
    const fields = this.fieldsOf(label, value, 'optional');
    const name = fields?.text('name', 'label', 'required');
    if (!fields || !name) return undefined;
    const [url, location] = [fields.url('url'), fields.text('location', 'short')];
    const rating = this.rating(`${label}.rating`, fields.given.rating);
    delete rating?.source;
    return withoutAbsent({ name, url, location, rating });
  }

  policy(label: string, value: unknown): string | undefined {
    return this.text(label, value, limits.chars.line, 'required');
  }

  offer(label: string, value: unknown): ShoppingOffer | undefined {
    const fields = this.fieldsOf(label, value);
    if (!fields) return undefined;
    const { given } = fields;
    const seller = fields.text('seller', 'label', 'required');
    const url = fields.url('url', 'required');
    const price = this.money(`${label}.price`, given.price);
    if (!seller || !url || !price) return undefined;
    let listPrice =
      given.listPrice === undefined ? undefined : this.money(`${label}.listPrice`, given.listPrice);
    if (listPrice && (listPrice.currency !== price.currency || listPrice.amount <= price.amount))
      listPrice = this.refuse(`${label}.listPrice must be above price, in the same currency.`);
    return withoutAbsent({
      seller,
      url,
      price,
      listPrice,
      availability:
        given.availability === undefined
          ? undefined
          : this.member(`${label}.availability`, given.availability, AVAILABILITIES),
      delivery: fields.text('delivery', 'line'),
      policies: this.optionalList(
        `${label}.policies`,
        given.policies,
        this.policy.bind(this),
        limits.policies,
      ),
      checkoutUrl: fields.url('checkoutUrl'),
      note: fields.text('note', 'line'),
    });
  }

  option(path: string, value: unknown): ProductOption | undefined {
    const fields = this.fieldsOf(path, value);
    const name = fields?.text('name', 'short', 'required');
    if (!fields || !name) return undefined;
    const labels = new Set<string>();
    const readValue = (valuePath: string, given: unknown) => {
      const own = this.fieldsOf(valuePath, given);
      const label = own?.text('label', 'label', 'required');
      if (!own || !label) return undefined;
      if (labels.has(label)) return this.refuse(`${path} lists "${label}" twice.`);
      labels.add(label);
      return withoutAbsent({ label, swatch: own.text('swatch', 'short'), image: own.url('image') });
    };
    const values = unlessEmpty(
      this.list(`${path}.values`, fields.given.values, 1, readValue, limits.optionValues),
    );
    return values && { name, values };
  }

  variant(label: string, value: unknown, pick: OptionPick | undefined): ProductVariant | undefined {
    const fields = this.fieldsOf(label, value);
    if (!fields) return undefined;
    if (!pick)
      return this.refuse(
        `${label}.options must be an object of option name to value, or {} when there are no options.`,
      );
    if (pick.kind === 'refused') return this.refuse(`${label}.options ${pick.reason}`);
    const offers = this.list(`${label}.offers`, fields.given.offers, 1, this.offer.bind(this), limits.offers);
    if (!offers?.length) return undefined;
    return withoutAbsent({
      options: Object.fromEntries(pick.values),
      image: fields.url('image'),
      selected: fields.given.selected === true || undefined,
      note: fields.text('note', 'note'),
      offers,
    });
  }

  spec(path: string, given: unknown): ProductSpec | undefined {
    const fields = this.fieldsOf(path, given);
    if (!fields) return undefined;
    const [label, value] = [
      fields.text('label', 'short', 'required'),
      fields.text('value', 'line', 'required'),
    ];
    return label && value
      ? withoutAbsent({ label, value, detail: fields.text('detail', 'note') })
      : undefined;
  }

  link(path: string, value: unknown): ProductLink | undefined {
    const fields = this.fieldsOf(path, value);
    const [label, url] = [fields?.text('label', 'label', 'required'), fields?.url('url', 'required')];
    return label && url ? { label, url } : undefined;
  }

  reason(label: string, value: unknown): ProductReason | undefined {
    const fields = this.fieldsOf(label, value);
    if (!fields) return undefined;
    const tone = this.member(`${label}.tone`, fields.given.tone, REASON_TONES);
    const title = fields.text('title', 'label', 'required');
    return tone && title ? withoutAbsent({ tone, title, detail: fields.text('detail', 'note') }) : undefined;
  }

  followUp(path: string, value: unknown): { label: string; prompt: string } | undefined {
    const fields = this.fieldsOf(path, value);
    const [label, prompt] = [
      fields?.text('label', 'short', 'required'),
      fields?.text('prompt', 'note', 'required'),
    ];
    return label && prompt ? { label, prompt } : undefined;
  }
}
