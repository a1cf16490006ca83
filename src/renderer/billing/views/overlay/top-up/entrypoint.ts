import { choice } from '../../../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../../../foundation/validate/rpcValidator.ts';
import type { Client } from '../../../../client/client.ts';
import type { CreditsView } from '../../../../client/shellActions.ts';
import { declareEntrypoint } from '../../../../platform/navigation/declareEntrypoint.ts';

export interface TopUpParams {
  view: CreditsView;
}

/** The dialogs over the credits for whoever has a link to them. Buttons open them by `ShellActions.openCredits`. */
export default declareEntrypoint<TopUpParams>({
  params: rpcObject({ view: choice('top-up', 'auto-top-up', 'monthly-spend-limit') }),
  availability: ({ auth }: Client) => auth.snapshots.get().status.kind === 'logged-in',
  viewBoundary: 'home',
});
