import type { AppSecret, SavedAppSecrets } from '../../../contracts/coordinator/cloudAgents.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { hostRefusal } from '../transport/failures.ts';

/** An app that a run has built, by its folder there. */
export interface AppPlace {
  bcId: string;
  projectDir: string;
}

const keyOf = ({ bcId, projectDir }: AppPlace) => JSON.stringify([bcId, projectDir]);

export type ListedSecrets = { kind: 'listed'; secrets: readonly AppSecret[] };

/** Which values such an app needs, and which it has. The values themselves only ever leave. */
export function createAppSecrets({
  source,
  session,
  clock,
}: Pick<ModuleDeps, 'source' | 'session' | 'clock'>) {
  const places = new Map<string, AppPlace>();
  const lists = createKeyedResource<ListedSecrets>({
    name: 'cloud-agent-app-secrets',
    lifetime: 'watched',
    clock,
    async read(key, signal) {
      const place = places.get(key);
      const answer = await source.getCloudAgentAppSecrets(place ?? { bcId: '', projectDir: '' }, {
        signal,
        demand: 'background',
      });
      if (answer.kind === 'failed') throw hostRefusal('cloud-agent/secrets-unread', answer.reason);
      return answer;
    },
  });
  const keyFor = (place: AppPlace) => {
    const key = keyOf(place);
    places.set(key, place);
    return key;
  };
  return {
    watch(place: AppPlace): CellView<ReadState<ListedSecrets>> {
      const key = keyFor(place);
      const cell = lists.snapshotsFor(key);
      return {
        get: cell.get,
        subscribe(fn) {
          const stops = [cell.subscribe(fn), lists.watch(key)];
          return () => stops.forEach((stop) => stop());
        },
      };
    },
    refresh: (place: AppPlace) => lists.refresh(keyFor(place)),
    /** For all apps of a run. */
    refreshRun(bcId: string): void {
      for (const [key, place] of places) if (place.bcId === bcId) lists.refresh(key);
    },
    async set(place: AppPlace, secrets: { name: string; value: string }[]): Promise<SavedAppSecrets> {
      const key = keyFor(place);
      const before = shownValue(lists.snapshotsFor(key).get())?.secrets ?? [];
      const isMissing = (name: string) => before.some((one) => one.name === name && !one.isSet);
      const sent = new Set(secrets.map(({ name }) => name).filter(isMissing));
      try {
        // If a lost answer counted as a failure, nobody could tell the waiting run any more, since no key is missing by
        // then.
        const answer = await withLostWriteCheck<SavedAppSecrets>(
          source.setCloudAgentAppSecrets({ ...place, secrets }),
          async () => {
            const now = await source.getCloudAgentAppSecrets(place);
            return now.kind === 'listed' ? { ...now, kind: 'saved' } : { kind: 'refused' };
          },
          (now) => now.kind === 'saved' && now.secrets.some(({ name, isSet }) => isSet && sent.has(name)),
          session.accountScope(),
        );
        if (answer.kind === 'saved') lists.replace(key, { kind: 'listed', secrets: answer.secrets });
        else lists.refresh(key);
        return answer;
      } catch (error) {
        // They may have arrived all the same.
        lists.refresh(key);
        throw error;
      }
    },
    tell: (place: AppPlace, names: string[]) => source.tellCloudAgentAppSecretsSet({ ...place, names }),
    connect: lists.connect,
    noteReconnect: lists.noteReconnect,
    reset: lists.reset,
    dispose: lists.dispose,
  };
}
