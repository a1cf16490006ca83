import { randomUUID } from 'node:crypto';
import { Code, ConnectError, type HandlerContext } from '@connectrpc/connect';
import { PasskeyCeremonyStatus as Status, PaymentsMethods } from '../../proto/duzaziru/v1/payments_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { approveOrRefuse, formFromFragment, page } from '../sign-in/loginPage.ts';
import type { WebsitePages } from '../sign-in/website.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';

/** No mail leaves this cloud, so the code is always the same. */
const CODE = '123456';
const TRIES = 3;
const RESEND_AFTER_MS = 30_000;
const VALID_FOR_MS = 10 * 60_000;
const PAGES = {
  register: {
    path: '/orvo-bot/passkey/register',
    title: 'Add a passkey',
    lead: 'Orvo Bot will ask for it before a purchase.',
  },
  approve: {
    path: '/orvo-bot/passkey/approve',
    title: 'Confirm this purchase',
    lead: 'Use the passkey that you have added.',
  },
};

type Enrollment =
  { kind: 'code-sent'; atMs: number; triesLeft: number } | { kind: 'verified'; atMs: number; ticket: string };

interface Ceremony {
  account: CloudAccount;
  token: string;
  atMs: number;
  status: Status;
  /** What is confirmed; without it, a passkey is added. */
  spend?: Spend & { challengeId: string };
}

interface Spend {
  requestId: string;
  /** Absent: the wallet's default. */
  paymentMethodId?: string | undefined;
}

export type Passkeys = ReturnType<typeof passkeyService>;

const passkeysOf = (account: CloudAccount) =>
  account.keep<{ credentialId: string; createdAtMs: number }[]>('passkeys', () => []);

const askingPage = ({ title, lead }: { title: string; lead: string }) =>
  page({
    title,
    lead,
    form: formFromFragment('token', approveOrRefuse),
  });

/** A page with two buttons stands in for the user's authenticator. Tickets and tokens are never saved. */
export function passkeyService({ clock }: CloudParts) {
  const enrollments = new Map<CloudAccount, Enrollment>();
  const ceremonies = new Map<string, Ceremony>();
  const isFresh = ({ atMs }: { atMs: number }) => clock.now() < atMs + VALID_FOR_MS;
  const statusOf = (ceremony: Ceremony) =>
    ceremony.status === Status.PENDING && !isFresh(ceremony) ? Status.EXPIRED : ceremony.status;
  const enrollmentOf = (context: HandlerContext) => {
    const enrollment = enrollments.get(callerOf(context));
    return enrollment && isFresh(enrollment) ? enrollment : undefined;
  };

  function begin(account: CloudAccount, kind: keyof typeof PAGES, spend?: Ceremony['spend']) {
    const [ceremonyId, token] = [randomUUID(), randomUUID()];
    ceremonies.set(ceremonyId, { account, token, atMs: clock.now(), status: Status.PENDING, spend });
    return { ceremonyId, ceremonyPath: PAGES[kind].path, ceremonyToken: token };
  }

  const methods = backendMethods('OrvoBotService', PaymentsMethods, {
    startPasskeyEnrollment(_, context) {
      const last = enrollmentOf(context);
      if (last?.kind === 'code-sent' && clock.now() < last.atMs + RESEND_AFTER_MS)
        throw new ConnectError('A code has just been sent.', Code.ResourceExhausted);
      enrollments.set(callerOf(context), { kind: 'code-sent', atMs: clock.now(), triesLeft: TRIES });
      return {};
    },
    verifyPasskeyEnrollmentCode({ code }, context) {
      const sent = enrollmentOf(context);
      if (sent?.kind !== 'code-sent') throw new Refused('conflict', 'That code has expired.');
      if (sent.triesLeft === 0) throw new ConnectError('Too many tries.', Code.ResourceExhausted);
      sent.triesLeft--;
      if (code !== CODE) throw new Refused('invalid', 'That isn’t the code.');
      const ticket = randomUUID();
      enrollments.set(callerOf(context), { kind: 'verified', atMs: clock.now(), ticket });
      return { enrollmentTicket: ticket };
    },
    beginPasskeyRegistration({ enrollmentTicket }, context) {
      const enrollment = enrollmentOf(context);
      if (enrollment?.kind !== 'verified' || enrollment.ticket !== enrollmentTicket)
        throw new Refused('conflict', 'Ask for a new code.');
      return begin(callerOf(context), 'register');
    },
    getPasskeyCeremonyStatus({ ceremonyId }, context) {
      const ceremony = ceremonies.get(ceremonyId);
      if (ceremony?.account !== callerOf(context))
        throw new Refused('not-found', 'There is no such ceremony.');
      return { status: statusOf(ceremony) };
    },
    listPasskeys: (_, context) => ({
      passkeys: passkeysOf(callerOf(context)).map(({ credentialId, createdAtMs }) => ({
        credentialId,
        name: 'Local passkey',
        deviceType: 'singleDevice',
        createdAtMs: BigInt(createdAtMs),
      })),
    }),
    revokePasskey({ credentialId }, context) {
      const passkeys = passkeysOf(callerOf(context));
      const index = passkeys.findIndex((passkey) => passkey.credentialId === credentialId);
      if (index < 0) throw new Refused('not-found', 'There is no such passkey.');
      passkeys.splice(index, 1);
      return {};
    },
  });

  function answerPage(fields: URLSearchParams): string {
    const ceremony = [...ceremonies.values()].find(({ token }) => token === fields.get('token'));
    if (!ceremony || statusOf(ceremony) !== Status.PENDING)
      return page({ title: 'This link has expired', lead: 'Go back to Orvo Bot and try again.' });
    const isApproved = fields.get('answer') === 'approve';
    ceremony.status = isApproved ? Status.COMPLETED : Status.FAILED;
    if (isApproved && !ceremony.spend) {
      enrollments.delete(ceremony.account);
      passkeysOf(ceremony.account).push({ credentialId: randomUUID(), createdAtMs: clock.now() });
    }
    const outcome = ceremony.spend
      ? { yes: 'Purchase confirmed', no: 'The purchase wasn’t confirmed' }
      : { yes: 'Passkey added', no: 'No passkey was added' };
    return page({ title: isApproved ? outcome.yes : outcome.no, lead: 'You can close this page.' });
  }

  const answer =
    (kind: keyof typeof PAGES): WebsitePages[string] =>
    (posted) =>
      posted ? answerPage(posted) : askingPage(PAGES[kind]);
  return {
    methods: [methods],
    pages: { [PAGES.register.path]: answer('register'), [PAGES.approve.path]: answer('approve') },
    idsOf: (account: CloudAccount) => passkeysOf(account).map(({ credentialId }) => credentialId),
    beginSpend(account: CloudAccount, spend: Spend) {
      const challengeId = randomUUID();
      return { challengeId, ...begin(account, 'approve', { ...spend, challengeId }) };
    },
    /** A confirmation counts only for this purchase, and only with the same payment method. */
    hasConfirmed: (
      account: CloudAccount,
      { requestId, paymentMethodId }: Spend,
      challengeId: string | undefined,
    ) =>
      ceremonies
        .values()
        .some(
          (ceremony) =>
            ceremony.account === account &&
            ceremony.status === Status.COMPLETED &&
            ceremony.spend?.requestId === requestId &&
            ceremony.spend.paymentMethodId === paymentMethodId &&
            ceremony.spend.challengeId === challengeId,
        ),
  };
}
