import type { PaymentMethod } from '../../../contracts/host/methods/vault.ts';

/** Tells one means of payment from the others in a list. */
export const paymentMethodIdOf = (method: PaymentMethod): string =>
  method.kind === 'vault_card' ? method.credentialId : method.kind;
