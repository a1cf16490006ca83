import type { Client } from '../../../../client/client.ts';
import { declareEntrypoint } from '../../../../platform/navigation/declareEntrypoint.ts';
import { type MarketplaceParams, marketplaceParams } from '../../../marketplace/params.ts';

export default declareEntrypoint<MarketplaceParams>({
  params: marketplaceParams,
  availability: ({ auth }: Client) => auth.snapshots.get().status.kind === 'logged-in',
});
