import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { exactly, oneOf, type ReadBy, readerOf } from '../checks/checks.ts';
import { epochMs } from '../checks/commonFields.ts';
import type { OptionFixups } from './foldOptions.ts';
import { type Product, type ProductComparison, SHOPPING_LIMITS as limits } from './product.ts';
import { ShoppingCardReader } from './shoppingCardReader.ts';

export interface ShoppingCardBody {
  products: Product[];
  compare?: ProductComparison;
  followUps?: { label: string; prompt: string }[];
}

export function readShoppingCard(
  value: unknown,
  { strict = true, alternatives = false } = {},
): { card?: ShoppingCardBody; errors: string[]; fixups: OptionFixups } {
  const reader = new ShoppingCardReader({ strict, alternatives });
  const { errors, fixups } = reader;
  const given = reader.record('shopping', value);
  if (!given) return { errors, fixups };
  const readProduct = (label: string, product: unknown) => reader.product(label, product);
  const products = reader.list('products', given.products, 1, readProduct, limits.products);
  if (!products?.length)
    return { errors: errors.length > 0 ? errors : ['products must list at least 1.'], fixups };
  const compare = reader.compare(given.compare, products);
  const followUps = reader.optionalList(
    'followUps',
    given.followUps,
    reader.followUp.bind(reader),
    limits.followUps,
  );
  return { card: withoutAbsent({ products, compare, followUps }), errors, fixups };
}

const readEnvelope = readerOf({ kind: exactly('shopping'), v: oneOf([1, 2]), sentAtMs: epochMs });

export type ShoppingCard = ReadBy<typeof readEnvelope> &
  ShoppingCardBody & {
    /**
     * Positions of the products in the card as it was sent, if some of its products can't be read. Lookups name these
     * positions.
     */
    places?: readonly number[];
  };

/** Reads a card as a message carries it. */
export function readStoredShoppingCard(value: unknown): ShoppingCard | undefined {
  const envelope = readEnvelope(value);
  const read = (card: unknown) => readShoppingCard(card, { strict: false, alternatives: true }).card;
  const body = envelope && read(value);
  if (!body) return undefined;
  const { products: sent }: { products?: unknown } = value as object;
  if (!Array.isArray(sent) || sent.length === body.products.length) return { ...envelope, ...body };
  const places = sent.flatMap((product, at) => (read({ products: [product] }) ? at : []));
  return { ...envelope, ...body, places };
}
