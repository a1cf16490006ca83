import type { ArgsOf, ResultOf } from '../../../contracts/host/mainEdge.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';

const isSameAddress = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

export function createEmailInboxesStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const inboxes = createHostResource<ResultOf<'listOrvoBotEmailInboxes'>>(deps, {
    domain: 'email',
    operation: 'listOrvoBotEmailInboxes',
    read: () => desktop.listOrvoBotEmailInboxes(),
    freshMs: 0,
    quietRevalidation: { isSameValue: structuralEquals },
  });
  const { snapshots, load, refresh, heal, reset, dispose } = inboxes;
  const known = () => shownValue(snapshots.get()) ?? [];
  const unassignedBeside = (email: string) =>
    known().filter((inbox) => !inbox.assigned && !isSameAddress(inbox.email, email));
  return {
    snapshots,
    load,
    retry: refresh,
    watchFresh(listener: () => void): () => void {
      const stop = inboxes.onSettle(({ status }) => status === 'ready' && listener());
      void refresh();
      return stop;
    },
    async create(wanted: ArgsOf<'createOrvoBotEmailInbox'>) {
      // After a lost answer, another attempt would find the address taken, by the user themselves.
      const creation = withLostWriteCheck(
        desktop.createOrvoBotEmailInbox(wanted).then((inbox) => [inbox]),
        async () =>
          (await desktop.listOrvoBotEmailInboxes()).filter(
            ({ email, assigned }) =>
              !assigned && isSameAddress(email.split('@', 1)[0] ?? '', wanted.username),
          ),
        (own) => own.length > 0,
      ).then(([inbox]) => inbox!);
      await inboxes.write(async () => {
        const created = await creation;
        return [...unassignedBeside(created.email), created];
      });
      return creation;
    },
    noteTurnedOn(email: string) {
      const inbox = known().find((candidate) => isSameAddress(candidate.email, email));
      if (inbox) inboxes.ingest([...unassignedBeside(email), { ...inbox, assigned: false }]);
      void refresh();
    },
    noteReconnect: heal,
    reset,
    dispose,
  };
}
