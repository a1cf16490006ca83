import { VAULT_STORE } from '../../card-formats/credentialRequest.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  type ApproveOnePasswordCredentialRequestRequest,
  TambCredentialDecisionHarness as Harness,
} from '../../proto/duzaziru/v1/one_password_pb.js';
import { messageOf, settleCard } from '../agent-requests/settleCard.ts';
import type { CloudParts } from '../parts.ts';
import type { Script, Turn } from '../scripted-bot/turn.ts';
import { vaultOf } from '../vault/vaultItems.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { Entry } from '../world/transcript.ts';
import { connectionInUse, onePasswordOf } from './account.ts';
import type { LoginPages } from './loginPages.ts';

const requestOf = (entry: Entry) => {
  const { credentialRequest } = messageOf(entry);
  return isUnknownRecord(credentialRequest) ? credentialRequest : null;
};
const isOpen = (entry: Entry) =>
  requestOf(entry) !== null &&
  (entry.credentialResolution === undefined || entry.credentialResolution === 'retryable');

interface CardOf {
  agentId: string;
  entryId: string;
}

type Allowed = Pick<
  ApproveOnePasswordCredentialRequestRequest,
  'credentialId' | 'connectionId' | 'catalogRevision' | 'targetSite' | 'confirmedAddSite'
>;

/** Whether the user has allowed exactly what this request asks for. */
const isFor = (
  allowed: Allowed,
  { credentialId, connectionId, targetSite, addSite }: Record<string, unknown>,
) =>
  allowed.credentialId === credentialId &&
  allowed.connectionId === connectionId &&
  allowed.targetSite !== '' &&
  (targetSite === undefined || allowed.targetSite === targetSite) &&
  ['', isUnknownRecord(addSite) && addSite.registrableDomain].includes(allowed.confirmedAddSite);

export interface Decision {
  ok: boolean;
  detail?: string;
}

/** A Bot asks for a login, and the user allows that or not. */
export function createCredentialCards(parts: CloudParts, pages: LoginPages) {
  /** The login's revision as it is now; null when it is gone. */
  const revisionOf = (account: CloudAccount, { store, credentialId }: Record<string, unknown>) => {
    if (store !== VAULT_STORE) {
      const login = onePasswordOf(account).logins.find((one) => one.credentialId === credentialId);
      return connectionInUse(account) && login ? String(login.revision) : null;
    }
    const login = vaultOf(account, parts)
      .list()
      .find(({ id }) => id === credentialId);
    return login ? String(login.updatedAtMs) : null;
  };
  const settle = (account: CloudAccount, { agentId, entryId }: CardOf, resolution: 'approved' | 'denied') =>
    settleCard(
      { agentId, sessionId: account.transcriptWith(agentId, entryId)?.record.sessionId ?? '', entryId },
      { isOpen, settled: () => ({ credentialResolution: resolution }), answer: resolution },
      parts.conversations.of(account),
    );
  const late: Decision = { ok: false, detail: 'This request is no longer pending.' };

  const browserLogin = async (turn: Turn, credentialRequest: Record<string, unknown>) => {
    const answer = await turn.ask({
      message: {
        type: 'credential-request',
        credentialRequest: { kind: 'browser-login', ...credentialRequest },
      },
      reason: 'a login',
    });
    if (answer === 'approved') await turn.say('Thank you. I’m signed in, and never saw the password.');
    if (answer === 'denied') await turn.say('All right, I’ll do without.');
  };

  const offer = (turn: Turn, message: Record<string, unknown>) =>
    void turn.transcript.append({
      kind: 'send-message',
      message,
      ...(turn.speaker.id !== turn.prompt.agentId && { author: turn.speaker }),
    });

  /** `login vault`, `login site`, `login 1password`, `login review`; `login connect` offers 1Password itself. */
  const login: Script = async (turn) => {
    const { account } = turn;
    const wanted = turn.rest.trim();
    const connectionId = connectionInUse(account);
    if (wanted === 'connect' || (/^(1password|review)$/.test(wanted) && !connectionId)) {
      await turn.say('I can sign in for you, if your logins stay in 1Password.');
      return offer(turn, { type: 'onepassword-connect', reason: 'To sign in without seeing your passwords' });
    }
    if (wanted === 'review') {
      const request = pages.askForAccess(account);
      const answer = await turn.ask({
        message: {
          type: 'credential-request',
          credentialRequest: {
            kind: 'brokered-login',
            ...request,
            entries: [{ label: 'Tidewater Ferries' }, { label: 'Harbour Museum' }],
            purpose: 'To book the ferry and two tickets',
          },
        },
        reason: 'your decision in 1Password',
      });
      if (answer === 'approved') await turn.say('Thank you, both are booked.');
      if (answer === 'denied') await turn.say('All right, I’ll do without.');
      return;
    }
    if (wanted === '1password') {
      const [ferries] = onePasswordOf(account).logins;
      return browserLogin(turn, {
        store: 'onepassword',
        credentialId: ferries?.credentialId,
        connectionId,
        catalogRevision: String(ferries?.revision),
        targetSite: ferries?.site,
        purpose: 'To book the ferry on Friday',
      });
    }
    const vault = vaultOf(account, parts);
    const saved =
      vault.list().find(({ card, contact }) => !card && !contact) ??
      vault.putLogin('', {
        title: 'Tidewater Ferries',
        username: account.identity.email,
        notes: '',
        sites: ['https://ferries.example'],
        password: 'dropped on receipt',
      });
    return browserLogin(turn, {
      store: VAULT_STORE,
      credentialId: saved.id,
      connectionId: VAULT_STORE,
      catalogRevision: String(saved.updatedAtMs),
      ...(wanted === 'site'
        ? { targetSite: 'https://harbour.example', addSite: { registrableDomain: 'harbour.example' } }
        : { targetSite: saved.sites[0] }),
      purpose: 'To book the ferry on Friday',
    });
  };

  const inbox: Script = async (turn) => {
    await turn.say('The shop could write to me directly.');
    offer(turn, { type: 'email-offer', reason: 'To get the shop’s answers myself' });
  };

  return {
    scripts: { login, inbox },
    /** Without `allowed`, the user has refused. */
    decide(account: CloudAccount, card: CardOf & { harness: Harness }, allowed?: Allowed): Decision {
      const transcript = account.transcriptWith(card.agentId, card.entryId);
      const entry = transcript?.find(card.entryId);
      const request = entry && requestOf(entry);
      const place = account.bots.find(card.agentId)?.runsOn === 'server' ? Harness.TEMPORAL : Harness.BOX;
      if (!transcript || !entry || !request || ![Harness.UNSPECIFIED, place].includes(card.harness))
        return late;
      if (allowed && !isFor(allowed, request))
        return { ok: false, detail: 'Your Bot has asked for something else.' };
      if (allowed && isOpen(entry) && revisionOf(account, request) !== allowed.catalogRevision) {
        transcript.update(entry.id, { credentialResolution: 'retryable' });
        return { ok: false, detail: 'This login has changed since. Ask your Bot to try again.' };
      }
      const outcome = settle(account, card, allowed ? 'approved' : 'denied');
      if (outcome === 'closed') return late;
      if (outcome === 'settled' && allowed?.confirmedAddSite && request.store === VAULT_STORE)
        vaultOf(account, parts).addSite(allowed.credentialId, `https://${allowed.confirmedAddSite}`);
      return { ok: true };
    },
    /** Settles the card if the user has answered at 1Password. */
    lookAgain(account: CloudAccount, { accessRequestId, ...card }: CardOf & { accessRequestId: string }) {
      const decision = onePasswordOf(account).decisions[accessRequestId];
      if (decision) settle(account, card, decision);
    },
  };
}

export type CredentialCards = ReturnType<typeof createCredentialCards>;
