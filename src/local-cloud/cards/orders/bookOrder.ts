import type { Scene } from '../showcase.ts';
import type { OrderDraft } from './buyer.ts';

const euros = (amount: number) => ({ amount, currency: 'EUR' });

export const bookOrderIn = ({ picture }: Scene): OrderDraft => ({
  merchant: {
    name: 'Alder Books',
    url: 'https://alder.example.test/checkout',
    logoUrl: picture('logo', 'Alder Books green'),
  },
  items: [
    {
      title: 'Pocket atlas of Portugal',
      detail: 'Hardcover',
      amount: euros(24.5),
      imageUrl: picture('product', 'blue book'),
    },
    {
      title: 'Stoneware mug',
      detail: 'Ochre',
      quantity: 2,
      amount: euros(28),
      imageUrl: picture('product', 'yellow mug'),
    },
  ],
  charges: [{ kind: 'shipping', label: 'Shipping', amount: euros(4.9) }],
  total: euros(57.4),
});
