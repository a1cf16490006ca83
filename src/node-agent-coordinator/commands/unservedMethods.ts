import { ownMember } from '../../foundation/validate/records.ts';
import { TambGatewayCommandError } from '../gateway/failures.ts';

/** What only the backend can do, and the answer where it doesn't. The gateway isn't asked. */
const answers: Readonly<Record<string, () => unknown>> = {
  listVirtualCardPaymentMethods: () => ({ status: 'unavailable' }),
  beginSpendApproval: () => ({ status: 'not_required' }),
  searchPlacesArea: () => ({ status: 'not_searchable' }),
  searchSimilarProducts: () => ({ status: 'not_searchable' }),
  lookUpShoppingProduct: () => ({ status: 'unavailable' }),
  generateTryOnImage: () => ({ status: 'unavailable' }),
  resolveAirlineCheckoutLink: () => ({ status: 'not_resolvable' }),
  answerLabelerQuestion: refuse('The server does not support answering this question'),
  getPlaceDetails: () => ({ status: 'unavailable' }),
  getMainAgent: () => ({ agentId: null }),
  setMainAgent: refuse('The server does not support choosing a main bot'),
  ensureDefaultMainAgent: refuse('The server does not support adding Orvo Bot'),
};

function refuse(message: string) {
  return () => {
    throw new TambGatewayCommandError(message);
  };
}

export const answerWithoutGateway = (method: string): (() => unknown) | undefined =>
  ownMember(answers, method);
