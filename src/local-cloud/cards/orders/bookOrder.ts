import type { Order } from '../../../card-formats/orders/order.ts';
import type { Scene } from '../showcase.ts';

const euros = (amount: number) => ({ amount, currency: 'EUR' });

/** How the everyday user pays, and where they live. */
export const buyer = {
  payment: { method: 'vault_card', brand: 'Visa', last4: '4242' },
  shipTo: { name: 'Ada Lovelace', address: '14 Castle Lane, Bristol, BS1 4DJ' },
} as const;

export const bookOrderIn = ({ picture }: Scene): Omit<Order, 'orderId'> => ({
  ...buyer,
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
