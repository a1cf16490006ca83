import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import type { PrepaidEdge } from './prepaid.ts';

export type BillingLinkKind = 'invoice' | 'checkout';

class PrepaidLinkRejected extends Error {
  readonly kind: BillingLinkKind;
  constructor(kind: BillingLinkKind) {
    super(`The ${kind} link leads elsewhere`);
    this.name = 'PrepaidLinkRejected';
    this.kind = kind;
  }
}

const billingHosts = [outsideAddresses.website, outsideAddresses.zell].map((address) =>
  new URL(address).hostname.replace(/^www\./, ''),
);

/** The address, if money may be asked for there. A development build also trusts the cloud on this computer. */
export function vettedBillingLink(link: string, { isDev }: { isDev: boolean }): string | null {
  const url = URL.parse(link);
  if (!url || url.username !== '' || url.password !== '') return null;
  const { protocol, hostname, href } = url;
  if (isDev && protocol === 'http:' && hostname === '127.0.0.1') return href;
  const isKnown = billingHosts.some((host) => hostname === host || hostname.endsWith(`.${host}`));
  return protocol === 'https:' && isKnown ? href : null;
}

/** No link from the service reaches a screen or the browser unvetted. */
export function withVettedBillingLinks(
  edge: PrepaidEdge,
  vet: (link: string) => string | null,
  report: (kind: BillingLinkKind) => void,
): PrepaidEdge {
  const { startInlineTopUp } = edge;
  return {
    ...edge,
    async getWallet() {
      const wallet = await edge.getWallet();
      const history = wallet.history.map(({ invoiceUrl, ...item }) => {
        if (invoiceUrl === undefined) return item;
        const vetted = vet(invoiceUrl);
        if (vetted === null) report('invoice');
        return vetted === null ? item : { ...item, invoiceUrl: vetted };
      });
      return { ...wallet, history };
    },
    async topUp(purchase) {
      const outcome = await edge.topUp(purchase);
      if (outcome.kind !== 'invoice') return outcome;
      const invoiceUrl = vet(outcome.invoiceUrl);
      if (invoiceUrl !== null) return { ...outcome, invoiceUrl };
      report('invoice');
      return { kind: 'processing', amount: outcome.amount, reference: 'invoice' };
    },
    ...(startInlineTopUp && {
      async startInlineTopUp(purchase) {
        const handoff = await startInlineTopUp(purchase);
        const url = vet(handoff.url);
        if (url !== null) return { ...handoff, url };
        report('checkout');
        throw new PrepaidLinkRejected('checkout');
      },
    }),
  };
}
