import { expect, test } from 'vitest';
import type { WalletPaymentMethod } from '../../../../contracts/coordinator/virtualCards.ts';
import { methodsViewOf, selectedMethodOf } from './methodsView.ts';

const method = (id: string, more: Partial<WalletPaymentMethod> = {}): WalletPaymentMethod => ({
  id,
  name: id,
  isDefault: false,
  kind: 'card',
  ...more,
});
const [plain, main, barred] = [
  method('plain'),
  method('main', { isDefault: true }),
  method('barred', { isDefault: true, ineligibleReason: 'amex' }),
];

test.each([
  [[], 'empty'],
  [[barred], 'none-eligible'],
  [[barred, plain], 'ready'],
])('the wallet %j is %s', (paymentMethods, kind) =>
  expect(methodsViewOf({ status: 'ok', paymentMethods, unavailableCount: 0 })?.kind).toBe(kind),
);

test.each([
  [[plain, main], undefined, 'main'],
  [[plain, main], 'plain', 'plain'],
  [[barred, plain], 'barred', 'plain'],
])('of %j, with %s chosen, pays %s', (methods, chosen, id) =>
  expect(selectedMethodOf(methods, chosen)?.id).toBe(id),
);
