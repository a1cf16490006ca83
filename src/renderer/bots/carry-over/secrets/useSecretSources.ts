import { useEffect } from 'react';
import { type ReadState, shownValue } from '../../../../foundation/resources/readState.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import type { SecretSources } from './secretRows.ts';

const isSettled = (state: ReadState<unknown>) =>
  state.status !== 'loading' || shownValue(state) !== undefined;

/** Null until all have been read. A source that can't be read only costs a proposal, or makes the user type a value. */
export function useSecretSources(agentId: string): Omit<SecretSources, 'botSecrets'> | null {
  const { orvoBotSecrets, orvoBotPlugins, workflows } = useClient();
  useEffect(() => {
    void orvoBotSecrets.loadPersonalNames();
    void orvoBotSecrets.loadBoxCardNames();
  }, [orvoBotSecrets]);
  const personal = useStore(orvoBotSecrets.personalNames);
  const ofCards = useStore(orvoBotSecrets.boxCardNames);
  const listing = useStore(orvoBotPlugins.snapshotsFor(agentId));
  const skills = useStore(workflows.botSkills.snapshotsFor(agentId));
  if (![personal, ofCards, listing, skills].every(isSettled)) return null;
  const plugins = shownValue(listing)?.plugins ?? [];
  return {
    ownNames: [...(shownValue(personal) ?? []), ...(shownValue(ofCards) ?? [])],
    plugins,
    skillTexts: [
      ...(shownValue(skills) ?? []).map(({ body }) => body),
      ...plugins.flatMap((plugin) => plugin.skills.map(({ content }) => content ?? '')),
    ],
  };
}
