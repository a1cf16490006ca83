import type { Product, ShoppingOffer } from '../../card-formats/shopping/product.ts';
import type { Scene, Shown } from './showcase.ts';

const SHOPS = { outfitters: 'Harbour Outfitters', alder: 'Alder & Ash' };

function offer(shop: keyof typeof SHOPS, path: string, amount: number, listAmount?: number): ShoppingOffer {
  return {
    seller: SHOPS[shop],
    url: `https://${shop}.example.test/${path}`,
    price: { amount, currency: 'EUR' },
    ...(listAmount && { listPrice: { amount: listAmount, currency: 'EUR' } }),
    availability: 'in_stock',
  };
}

function headphones({ picture }: Scene, sold: ShoppingOffer): Product {
  const colours = ['Blue', 'Black'];
  return {
    productId: 'tern-headphones',
    title: 'Tern over-ear headphones with noise cancelling',
    badge: 'Top pick',
    note: '40 hours on a charge, and they fold flat for the train',
    rating: { value: 4.7, count: 2184 },
    images: colours
      .map((colour) => picture('product', `${colour} headphones`))
      .concat(picture('product', 'blue bag')),
    options: [{ name: 'Colour', values: colours.map((label) => ({ label })) }],
    variants: colours.map((Colour) => ({
      options: { Colour },
      image: picture('product', `${Colour} headphones`),
      offers: [sold],
    })),
  };
}

function giftsOf({ picture }: Scene): Product[] {
  const gift = (
    title: string,
    [seed, material]: readonly [string, string],
    sold: ShoppingOffer,
    value: number,
    more?: Partial<Product>,
  ): Product => ({
    title,
    images: [picture('product', seed)],
    rating: { value, count: Math.round(sold.price.amount * 13) },
    specs: [{ label: 'Made of', value: material }],
    variants: [{ options: {}, offers: [sold] }],
    ...more,
  });
  const dayBag = offer('outfitters', 'daypack', 74);
  return [
    gift('Steel flask, 750 ml', ['green bottle', 'Steel'], offer('outfitters', 'flask', 29, 36), 4.8, {
      badge: 'Best value',
    }),
    gift('Waxed canvas day bag', ['yellow bag', 'Waxed canvas'], dayBag, 4.6, {
      productId: 'day-bag',
      canTryOn: true,
      images: ['yellow bag', 'blue bag', 'green bag'].map((seed) => picture('product', seed)),
      reasons: [
        { tone: 'good', title: 'Keeps a day’s walk dry', detail: 'Waxed canvas, and a flap over the zip' },
        { tone: 'caution', title: 'Runs small', detail: 'A laptop fits only without its sleeve' },
      ],
      options: [
        {
          name: 'Colour',
          values: ['Yellow', 'Blue', 'Green'].map((label) => ({
            label,
            image: picture('product', `${label.toLowerCase()} bag`),
          })),
        },
        { name: 'Size', values: [{ label: '12 l' }, { label: '18 l' }] },
      ],
      variants: ['Yellow', 'Blue', 'Green'].flatMap((Colour) =>
        ['12 l', '18 l'].map((Size) => ({
          options: { Colour, Size },
          image: picture('product', `${Colour.toLowerCase()} bag`),
          offers: [
            Colour === 'Green' && Size === '18 l' ? { ...dayBag, availability: 'out_of_stock' } : dayBag,
          ],
        })),
      ),
    }),
    gift('Stoneware mug, thrown by hand', ['red mug', 'Stoneware'], offer('alder', 'mug', 18.5), 4.9),
    gift(
      'Reading lamp with a linen shade',
      ['blue lamp', 'Brass and linen'],
      offer('alder', 'lamp', 59),
      4.4,
    ),
    gift('Pocket atlas of the coast', ['purple book', 'Paper'], offer('alder', 'atlas', 24.5), 4.7),
  ];
}

const jacket = ({ picture }: Scene): Product => ({
  productId: 'squall-jacket',
  title: 'Squall rain jacket',
  images: [picture('product', 'yellow jacket')],
  variants: [{ options: {}, offers: [offer('outfitters', 'squall', 45)] }],
});

/** The sizes of the jacket, which only a lookup tells. */
export function withSizes(product: Product): Product {
  if (product.productId !== 'squall-jacket') return product;
  const sizes = ['M', 'L'];
  return {
    ...product,
    options: [{ name: 'Size', values: sizes.map((label) => ({ label })) }],
    variants: product.variants.flatMap((variant) => sizes.map((Size) => ({ ...variant, options: { Size } }))),
  };
}

/** One product to buy. The variants are `many`, `compare`, `cheaper`, `cheapest`, `sizes`, `sold-out` and `odd`. */
export function shoppingShowcase(scene: Scene): Shown<'shopping'> {
  const shown = (
    lead: string,
    products: Product[],
    more?: Partial<Shown<'shopping'>['card']>,
  ): Shown<'shopping'> => ({
    lead,
    line: products.map(({ title }) => title).join(', '),
    card: { kind: 'shopping', v: 2, sentAtMs: scene.nowMs, products, ...more },
  });
  const sold = offer('outfitters', 'headphones', 149, 189);
  const followUps = [
    { label: 'Something cheaper', prompt: 'Show me something like this for less' },
    { label: 'What do reviews say?', prompt: 'Sum up the reviews for me' },
  ];
  switch (scene.variant) {
    case 'many':
      return shown('Five presents for someone who walks a lot:', giftsOf(scene), {
        followUps: followUps.slice(0, 1),
      });
    case 'compare':
      return shown('These three came out best:', giftsOf(scene).slice(0, 3), {
        compare: { rows: [{ spec: 'Made of' }], verdict: 'The flask will be used the most, and is on sale.' },
      });
    case 'cheaper':
      return shown('Another shop has them for less:', [headphones(scene, offer('alder', 'headphones', 129))]);
    case 'cheapest':
      return shown(
        'These cost less than €30:',
        giftsOf(scene).filter(({ variants }) => variants[0]!.offers[0]!.price.amount < 30),
      );
    case 'sizes':
      return shown('This one keeps the rain out:', [jacket(scene)]);
    case 'sold-out':
      return shown('They have just sold out:', [
        headphones(scene, { ...sold, availability: 'out_of_stock' }),
      ]);
    case 'odd': {
      const offers = [{ ...sold, seller: 'S'.repeat(80), price: { amount: 1_284_000, currency: 'JPY' } }];
      const product = { title: 'W'.repeat(200), note: 'n'.repeat(300), badge: 'B'.repeat(40), images: [] };
      const wordy = ['A', 'B', 'C', 'D'].map((letter) => ({ label: letter.repeat(40), prompt: letter }));
      return shown('No photo, long names, no cents:', [{ ...product, variants: [{ options: {}, offers }] }], {
        followUps: wordy,
      });
    }
    default:
      return shown('These suit your commute, and are €40 off this week:', [headphones(scene, sold)], {
        followUps,
      });
  }
}
