import type { Client } from '../../../../client/client.ts';
import { declareEntrypoint } from '../../../../platform/navigation/declareEntrypoint.ts';

export default declareEntrypoint({
  availability: ({ auth }: Client) => auth.snapshots.get().status.kind === 'logged-in',
  viewBoundary: 'home',
});
