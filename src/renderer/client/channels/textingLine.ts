import type { ArgsOf, ResultOf } from '../../../contracts/host/mainEdge.ts';
import type { LinkCode, LinkedPhone } from '../../../contracts/host/texting.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource, type HostReadDeps, refreshIfRead } from '../reads/hostReads.ts';
import { orAsListed } from '../reads/orAsListed.ts';

/** `lineNumber`: the number under which the user's Bots are texted, once the user's phone is linked. */
export type TextingLineStatus =
  | { kind: 'available'; lineNumber: string | null; pendingCode: LinkCode | null }
  | { kind: 'off_by_team_admin' };

/** The phone number of the user's Bots, and the user's own phones that are linked to it. */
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
    freshMs: 0,
    quietRevalidation: { isSameValue: structuralEquals },
  });
  const phones = createHostResource<LinkedPhone[]>(deps, {
    domain: 'messaging',
    operation: 'listOrvoBotMessagingLinkedPhones',
    read: () => desktop.listOrvoBotMessagingLinkedPhones(),
    freshMs: 0,
    quietRevalidation: { isSameValue: structuralEquals },
  });
  const refreshRead = () => [status, phones].forEach(refreshIfRead);
  const refresh = async () => {
    await Promise.all([status.refresh(), phones.refresh()]);
  };

  return {
    status: status.snapshots,
    phones: phones.snapshots,
    /** What is known stays on show, and is read again: phones are linked elsewhere too. */
    load() {
      void status.load();
      void phones.load();
    },
    refresh,
    async send(address: ArgsOf<'sendOrvoBotMessagingPhoneCode'>['address']) {
      const result = await desktop.sendOrvoBotMessagingPhoneCode({ address });
      if (result.kind === 'already_linked') refreshRead();
      return result;
    },
    async confirm(
      confirmation: ArgsOf<'confirmOrvoBotMessagingPhoneCode'>,
    ): Promise<ResultOf<'confirmOrvoBotMessagingPhoneCode'>> {
      const account = session.accountScope();
      const known = shownValue(phones.snapshots.get());
      const isNew = ({ handleId }: LinkedPhone) =>
        known?.every((phone) => phone.handleId !== handleId) === true;
      // When only the answer was lost, the phone is linked, and its code wouldn't work again.
      const found = await orAsListed<ResultOf<'confirmOrvoBotMessagingPhoneCode'> | LinkedPhone[]>(
        desktop.confirmOrvoBotMessagingPhoneCode(confirmation),
        () => desktop.listOrvoBotMessagingLinkedPhones(),
        (now) => Array.isArray(now) && now.some(isNew),
        account,
      );
      const result = Array.isArray(found)
        ? ({ kind: 'linked', arrivedAsSms: false, lineNumber: null } as const)
        : found;
      if (result.kind === 'linked') refreshRead();
      return result;
    },
    /** Gets the code that the user texts from the phone to link it. */
    async issueCode(): Promise<void> {
      const account = session.accountScope();
      const before = shownValue(status.snapshots.get());
      const pendingCode = await orAsListed<LinkCode | null>(
        desktop.issueOrvoBotMessagingLinkCode(),
        async () => (await desktop.getOrvoBotMessagingLinkStatus()).pendingCode,
        (now) => now !== null && before?.kind === 'available' && now.code !== before.pendingCode?.code,
        account,
      );
      const known = status.snapshots.get();
      if (!account.aborted && known.status === 'ready' && known.value.kind === 'available')
        status.ingest({ ...known.value, pendingCode });
    },
    noteReconnect: refreshRead,
    reset() {
      status.reset();
      phones.reset();
    },
    dispose() {
      status.dispose();
      phones.dispose();
    },
  };
}

export type TextingLineStore = ReturnType<typeof createTextingLineStore>;
