import { formatMoneyText } from '../../../../card-formats/money/moneyText.ts';
import type { Product, ProductVariant, ShoppingOffer } from '../../../../card-formats/shopping/product.ts';
import { ownMember } from '../../../../foundation/validate/records.ts';
import { cleanRequestText } from '../actions/requestText.ts';
import { shownOfferOf } from './shoppingFacts.ts';
import type { SelectedOptions } from './variantImages.ts';

/** What "Buy now" and the cart act on. */
export interface Purchase {
  product: Product;
  selection: SelectedOptions;
  offer: ShoppingOffer;
}

export const buyLinkOf = (offer: ShoppingOffer): string => offer.checkoutUrl ?? offer.url;

export const variantOf = ({
  product,
  selection,
}: Pick<Purchase, 'product' | 'selection'>): ProductVariant | undefined =>
  product.variants.find(({ options }) =>
    Object.entries(options).every(([name, value]) => ownMember(selection, name) === value),
  );

/**
 * What is chosen until the user chooses: what the card has shown. A product that was looked up may have options that
 * the card didn't know; for those, the product's first choice is taken.
 */
export function firstSelectionOf(product: Product, shown: SelectedOptions): SelectedOptions {
  if (variantOf({ product, selection: shown })) return shown;
  const alike = product.variants.filter(({ options }) =>
    Object.entries(shown).every(([name, value]) => (ownMember(options, name) ?? value) === value),
  );
  const first = shownOfferOf({ ...product, variants: alike }) ?? shownOfferOf(product);
  return { ...shown, ...first?.variant.options };
}

export const chosenOptionsOf = ({
  product,
  selection,
}: Pick<Purchase, 'product' | 'selection'>): { name: string; value: string }[] =>
  (product.options ?? []).flatMap(({ name }) => {
    const value = ownMember(selection, name);
    return value === undefined ? [] : [{ name, value }];
  });

/** For a sentence to the Bot: "Day bag (Colour: Blue)". */
export function chosenProductText(choice: Pick<Purchase, 'product' | 'selection'>): string {
  const title = cleanRequestText(choice.product.title);
  const options = chosenOptionsOf(choice).map(
    ({ name, value }) => `${cleanRequestText(name)}: ${cleanRequestText(value)}`,
  );
  return options.length > 0 ? `${title} (${options.join(', ')})` : title;
}

export function buyRequestText(purchase: Purchase): string {
  const { offer } = purchase;
  const wanted = `Buy ${chosenProductText(purchase)} from ${cleanRequestText(offer.seller)}`;
  const lineOf = (url: string) => URL.parse(url)?.href ?? '';
  // The offer is that of another choice, whose price and checkout don't hold for this one.
  if (!variantOf(purchase)) return `${wanted}\n${lineOf(offer.url)}`;
  // A symbol alone doesn't say whose dollars.
  const price = `${formatMoneyText(offer.price, 'en')} ${offer.price.currency}`;
  return `${wanted} for ${price}\n${lineOf(buyLinkOf(offer))}`;
}
