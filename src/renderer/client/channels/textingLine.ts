import type { ArgsOf, ResultOf } from '../../../contracts/host/mainEdge.ts';
import type { LinkCode, LinkedPhone } from '../../../contracts/host/texting.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource, type HostReadDeps, refreshIfRead } from '../reads/hostReads.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';

/** `lineNumber`: the number under which the user's Bots are texted, once the user's phone is linked. */
export type TextingLineStatus =
  | { kind: 'available'; lineNumber: string | null; pendingCode: LinkCode | null }
  | { kind: 'off_by_team_admin' };

type Confirmation = ArgsOf<'confirmOrvoBotMessagingPhoneCode'>;
type ConfirmCodeResult = ResultOf<'confirmOrvoBotMessagingPhoneCode'>;

/** What is known when only the list tells that the phone is linked. */
const LINKED = { kind: 'linked', arrivedAsSms: false, lineNumber: null } as const;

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
  /** A code that was confirmed without an answer, and the phones that were linked before. */
  let unanswered: { codeId: string; phones: readonly LinkedPhone[] | undefined } | null = null;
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
    async confirm(confirmation: Confirmation): Promise<ConfirmCodeResult> {
      const account = session.accountScope();
      const { codeId } = confirmation;
      const isRepeat = unanswered?.codeId === codeId;
      const before = isRepeat ? unanswered?.phones : shownValue(phones.snapshots.get());
      unanswered = { codeId, phones: before };
      const readLinked = async () => {
        const now = await desktop.listOrvoBotMessagingLinkedPhones();
        const isLinked = now.some(({ handleId }) => before?.every((phone) => phone.handleId !== handleId));
        return isLinked ? LINKED : null;
      };
      const answer = await withLostWriteCheck<ConfirmCodeResult | null>(
        desktop.confirmOrvoBotMessagingPhoneCode(confirmation),
        readLinked,
        (found) => found !== null,
        account,
      );
      // A code works once, so the backend now refuses the one by which the phone was linked.
      const isDoubtful = isRepeat && answer?.kind !== 'linked' && !account.aborted;
      const result = (isDoubtful && (await readLinked().catch(() => null))) || answer!;
      if (!account.aborted) unanswered = null;
      if (result.kind === 'linked') refreshRead();
      return result;
    },
    /** Gets the code that the user texts from the phone to link it. */
    async issueCode(): Promise<void> {
      const account = session.accountScope();
      const before = shownValue(status.snapshots.get());
      const pendingCode = await withLostWriteCheck<LinkCode | null>(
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
      unanswered = null;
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
