import { useMemo, useSyncExternalStore } from 'react';
import type { AppSecret, SavedAppSecrets } from '../../../contracts/coordinator/cloudAgents.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../useClient.tsx';
import type { AppPlace, ListedSecrets } from './appSecrets.ts';
import { usePublishProposals } from './usePublishProposal.ts';

export interface AppSecretsCardFacts extends AppPlace {
  secrets: readonly AppSecret[];
}

export interface AppSecretsView {
  secrets: readonly AppSecret[];
  /** The app has been taken offline, so nobody needs its values. */
  isUnpublished: boolean;
  /** `unread`: it isn't known which values are there, but they can be given all the same. */
  access: 'loading' | 'ready' | 'unread';
  save(secrets: { name: string; value: string }[]): Promise<SavedAppSecrets>;
  tell(names: string[]): Promise<unknown>;
  retry(): void;
}

/** The card says what was asked for, the run what is there by now. */
export function mergeSecrets(
  asked: readonly AppSecret[],
  live: readonly AppSecret[] | undefined,
): readonly AppSecret[] {
  if (!live) return asked;
  const byName = new Map(live.map((secret) => [secret.name, secret]));
  return asked.map((secret) => ({ ...secret, isSet: byName.get(secret.name)?.isSet ?? false }));
}

const accessOf = (state: ReadState<unknown>): AppSecretsView['access'] => {
  if (shownValue(state) !== undefined) return 'ready';
  return state.status === 'loading' ? 'loading' : 'unread';
};

const nothingRead: ReadState<ListedSecrets> = { status: 'empty' };
const never = () => () => {};

export function useCloudAgentAppSecrets(card: AppSecretsCardFacts, isEnabled: boolean): AppSecretsView {
  const { bcId, projectDir } = card;
  const { appSecrets } = useClient().cloudAgents;
  const isWatching = isEnabled && bcId !== '';
  const place = useMemo(() => ({ bcId, projectDir }), [bcId, projectDir]);
  const cell = useMemo(() => (isWatching ? appSecrets.watch(place) : null), [appSecrets, place, isWatching]);
  const state = useSyncExternalStore(cell?.subscribe ?? never, () => cell?.get() ?? nothingRead);
  const proposals = usePublishProposals(isWatching ? bcId : null);
  const app =
    proposals?.kind === 'listed'
      ? proposals.proposals.find((proposal) => proposal.projectDir === projectDir)
      : undefined;
  return {
    secrets: mergeSecrets(card.secrets, shownValue(state)?.secrets),
    isUnpublished: app?.publish?.unpublished === true,
    access: accessOf(state),
    save: (secrets) => appSecrets.set(place, secrets),
    tell: (names) => appSecrets.tell(place, names),
    retry: () => appSecrets.refresh(place),
  };
}
