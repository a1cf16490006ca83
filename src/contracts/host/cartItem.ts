import { isTextUpTo } from '../../foundation/validate/bounded.ts';
import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import { isHttpExternalUrl } from '../../foundation/validate/webUrl.ts';

export interface CartItem {
  offerUrl: string;
  options: { name: string; value: string }[];
  title: string;
  imageUrl: string;
  variantLabel: string;
  productUrl: string;
  store: { name: string; logoUrl: string; siteUrl: string };
  priceAmountCents: number;
  priceCurrency: string;
  /** What the offer cost before, always more than now. */
  listPriceAmountCents?: number;
  productJson?: string;
}

const CHECKOUT_STATUSES = ['pending', 'awaiting_payment', 'paying', 'failed', 'expired', 'skipped'] as const;

export interface CartCheckout {
  startedAtMs: number;
  status: (typeof CHECKOUT_STATUSES)[number] | 'unknown';
  isLocked: boolean;
}

export interface CartLine {
  item: CartItem;
  quantity: number;
  addedAtMs: number;
  isSoldOut?: true;
  checkout?: CartCheckout;
}

export const CART_QUANTITY_MAX = 99;

/** Gives a new record with the fields above and no other: an item comes from a page, which has it from a Bot. */
export function parseCartItem(value: unknown): CartItem | null {
  if (!isUnknownRecord(value)) return null;
  const { offerUrl, title, imageUrl, variantLabel, productUrl, priceAmountCents, priceCurrency } = value;
  const { listPriceAmountCents, productJson } = value;
  const options = parseOptions(value.options);
  const store = parseStore(value.store);
  if (!options || !store) return null;
  if (!isWebAddress(offerUrl) || !isAddressOrEmpty(imageUrl) || !isAddressOrEmpty(productUrl)) return null;
  if (!isName(title) || !isTextUpTo(variantLabel, TEXT_MAX)) return null;
  if (!isPrice(priceAmountCents) || !isTextUpTo(priceCurrency, 3) || !/^[A-Z]{3}$/.test(priceCurrency))
    return null;
  const hasListPrice = isPrice(listPriceAmountCents) && listPriceAmountCents > priceAmountCents;
  return {
    offerUrl,
    options,
    title,
    imageUrl,
    variantLabel,
    productUrl,
    store,
    priceAmountCents,
    priceCurrency,
    ...(hasListPrice && { listPriceAmountCents }),
    ...(isTextUpTo(productJson, 16_384) && productJson && { productJson }),
  };
}

/** Reads an entry of a stored cart. */
export function parseCartLine(value: unknown): CartLine | null {
  if (!isUnknownRecord(value)) return null;
  const { quantity, addedAtMs, isSoldOut } = value;
  const item = parseCartItem(value.item);
  const checkout = parseCheckout(value.checkout);
  if (!item || !isWhole(quantity, CART_QUANTITY_MAX) || quantity === 0) return null;
  if (typeof addedAtMs !== 'number' || !Number.isFinite(addedAtMs)) return null;
  return {
    item,
    quantity,
    addedAtMs,
    ...(isSoldOut === true && { isSoldOut }),
    ...(checkout && { checkout }),
  };
}

const TEXT_MAX = 512;
const URL_MAX = 2048;
const OPTIONS_MAX = 16;
const PRICE_MAX_CENTS = 10_000_000_000;

function parseOptions(value: unknown): CartItem['options'] | null {
  if (!Array.isArray(value) || value.length > OPTIONS_MAX) return null;
  const options = value.flatMap((option: unknown) =>
    isUnknownRecord(option) && isName(option.name) && isName(option.value)
      ? [{ name: option.name, value: option.value }]
      : [],
  );
  return options.length === value.length ? options : null;
}

function parseStore(value: unknown): CartItem['store'] | null {
  if (!isUnknownRecord(value)) return null;
  const { name, logoUrl, siteUrl } = value;
  return isName(name) && isAddressOrEmpty(logoUrl) && isAddressOrEmpty(siteUrl)
    ? { name, logoUrl, siteUrl }
    : null;
}

function parseCheckout(value: unknown): CartCheckout | null {
  if (!isUnknownRecord(value)) return null;
  const { startedAtMs, status, isLocked } = value;
  if (!isWhole(startedAtMs, Number.MAX_SAFE_INTEGER) || startedAtMs === 0) return null;
  return {
    startedAtMs,
    status: isOneOf(CHECKOUT_STATUSES, status) ? status : 'unknown',
    isLocked: isLocked === true,
  };
}

const isName = (value: unknown): value is string => isTextUpTo(value, TEXT_MAX) && value.trim() !== '';
const isWebAddress = (value: unknown): value is string =>
  isTextUpTo(value, URL_MAX) && isHttpExternalUrl(value);
const isAddressOrEmpty = (value: unknown): value is string => value === '' || isWebAddress(value);
const isWhole = (value: unknown, most: number): value is number =>
  Number.isSafeInteger(value) && Number(value) >= 0 && Number(value) <= most;
const isPrice = (value: unknown): value is number => isWhole(value, PRICE_MAX_CENTS);
