import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { CardSecretOutcome } from '../../../foundation/model/bots/cardSecretOutcome.ts';
import { changedElsewhere } from '../changedElsewhere.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createHostResource, refreshIfRead } from '../reads/hostReads.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { text } from './messages.ts';

/** Behind these may be an answer that was lost. */
const MAY_HAVE_LANDED: readonly CardSecretOutcome['outcome'][] = [
  'failed',
  'box-unreachable',
  'needs-update',
];

/** Names and descriptions only: a value goes to the backend and never comes back. */
export function createBotSecretsStore(deps: ModuleDeps) {
  const { desktop, source, clock } = deps;
  const byServerId = createKeyedResource({
    name: 'listOrvoBotSecrets',
    read: (serverId) => desktop.listOrvoBotSecrets({ serverId }),
    lifetime: 'revalidate',
    clock,
  });
  const personalNames = createHostResource(deps, {
    domain: 'secrets',
    operation: 'listSecrets',
    read: async () => (await desktop.listSecrets()).keys,
    freshMs: 0,
  });
  const boxCardNames = createHostResource(deps, {
    domain: 'secrets',
    operation: 'getBoxSecretsStatus',
    read: async () => (await source.getBoxSecretsStatus()).cardKeys ?? [],
    freshMs: 0,
  });
  async function thenReread<Result>(serverId: string, write: Promise<Result>): Promise<Result> {
    const result = await write;
    await byServerId.reread(serverId);
    return result;
  }

  /** Secrets that were given from here. If the answer was lost, they may have landed, and are nobody else’s. */
  const givenHere = new Set<string>();
  const keyOf = (serverId: string, name: string) => `${serverId} ${name}`;
  /** Refuses names that another manager has taken by now: nobody could bring those values back. */
  async function requireFree(serverId: string, names: readonly string[]): Promise<void> {
    const known = await desktop.listOrvoBotSecrets({ serverId });
    if (known.some(({ name }) => names.includes(name) && !givenHere.has(keyOf(serverId, name)))) {
      await byServerId.reread(serverId);
      throw changedElsewhere(text.secretNameTaken);
    }
    for (const name of names) givenHere.add(keyOf(serverId, name));
  }

  type NewSecret = Omit<ArgsOf<'putOrvoBotSecret'>, 'serverId'>;
  const put = (serverId: string, secret: NewSecret) =>
    thenReread(serverId, desktop.putOrvoBotSecret({ ...secret, serverId }));

  return {
    ...combineLifecycles(byServerId, personalNames, boxCardNames, {
      reset: () => givenHere.clear(),
      noteReconnect() {
        refreshIfRead(personalNames);
        void boxCardNames.heal();
      },
    }),
    snapshotsFor: byServerId.snapshotsFor,
    refresh: byServerId.refresh,
    reread: byServerId.reread,
    noteChanged: byServerId.refreshRead,
    /** Replaces any secret of the same name. */
    put,
    async add(serverId: string, secret: NewSecret) {
      await requireFree(serverId, [secret.name]);
      const given = await put(serverId, secret);
      givenHere.delete(keyOf(serverId, secret.name));
      return given;
    },
    remove: (secret: ArgsOf<'deleteOrvoBotSecret'>) =>
      thenReread(secret.serverId, desktop.deleteOrvoBotSecret(secret)),
    async carryOver(serverId: string, names: string[]) {
      await requireFree(serverId, names);
      const outcomes = await thenReread(serverId, desktop.carryUserSecretsToOrvoBot({ serverId, names }));
      for (const { name, outcome } of outcomes)
        if (!MAY_HAVE_LANDED.includes(outcome)) givenHere.delete(keyOf(serverId, name));
      return outcomes;
    },
    personalNames: personalNames.snapshots,
    loadPersonalNames: personalNames.load,
    boxCardNames: boxCardNames.snapshots,
    loadBoxCardNames: boxCardNames.load,
  };
}
