import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { LinkCode } from '../../../contracts/host/texting.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource, type HostReadDeps, refreshIfRead } from '../reads/hostReads.ts';

/** `lineNumber`: the number under which the user's Bots are texted, once the user's phone is linked. */
export type TextingLineStatus =
  | { kind: 'available'; lineNumber: string | null; pendingCode: LinkCode | null }
  | { kind: 'off_by_team_admin' };

export type TextingLinkState = 'linked' | 'unlinked';

/** The phone number of the user's Bots, and whether the user's own phone is linked to it. */
export function createTextingLineStore(deps: HostReadDeps & Pick<ModuleDeps, 'session'>) {
  const { desktop, session } = deps;
  const status = createHostResource<TextingLineStatus>(deps, {
    domain: 'messaging',
    operation: 'getOrvoBotMessagingLinkStatus',
    async read() {
      const { disabledByTeamAdmin, lineNumber, pendingCode } = await desktop.getOrvoBotMessagingLinkStatus();
      return disabledByTeamAdmin
        ? { kind: 'off_by_team_admin' }
        : { kind: 'available', lineNumber, pendingCode };
    },
    quietRevalidation: { isSameValue: structuralEquals },
  });
  const link = createHostResource<TextingLinkState>(deps, {
    domain: 'messaging',
    operation: 'listOrvoBotMessagingLinkedPhones',
    read: async () => ((await desktop.listOrvoBotMessagingLinkedPhones()).length > 0 ? 'linked' : 'unlinked'),
    quietRevalidation: { isSameValue: structuralEquals },
  });
  const refreshRead = () => [status, link].forEach(refreshIfRead);

  return {
    status: status.snapshots,
    link: link.snapshots,
    load() {
      void status.load();
      void link.load();
    },
    /** Reads both anew, for a phone that was linked or unlinked elsewhere. */
    async refresh(): Promise<void> {
      await Promise.all([status.refresh(), link.refresh()]);
    },
    async send(address: ArgsOf<'sendOrvoBotMessagingPhoneCode'>['address']) {
      const result = await desktop.sendOrvoBotMessagingPhoneCode({ address });
      if (result.kind === 'already_linked') refreshRead();
      return result;
    },
    async confirm(confirmation: ArgsOf<'confirmOrvoBotMessagingPhoneCode'>) {
      const result = await desktop.confirmOrvoBotMessagingPhoneCode(confirmation);
      if (result.kind === 'linked') refreshRead();
      return result;
    },
    /** Gets the code that the user texts from the phone to link it. */
    async issueCode(): Promise<void> {
      const account = session.accountScope();
      const pendingCode = await desktop.issueOrvoBotMessagingLinkCode();
      const known = status.snapshots.get();
      if (!account.aborted && known.status === 'ready' && known.value.kind === 'available')
        status.ingest({ ...known.value, pendingCode });
    },
    noteReconnect: refreshRead,
    reset() {
      status.reset();
      link.reset();
    },
    dispose() {
      status.dispose();
      link.dispose();
    },
  };
}

export type TextingLineStore = ReturnType<typeof createTextingLineStore>;
