import { useEffect, useState } from 'react';
import type { AccessRequest, LoginRequest } from '../../../card-formats/credentialRequest.ts';
import type { CredentialsState } from '../../../contracts/host/onePassword.ts';
import type { VaultCredential } from '../../../contracts/host/vault.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { itemNamed } from '../../client/integrations/credentials/credentialsStore.ts';
import { findListed } from '../../client/reads/findListed.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { siteTextOf } from '../../connectors/native/siteText.ts';
import { text } from './messages.ts';

/** The login that a request means, as the user knows it. */
export interface LoginIdentity {
  title: string;
  /** The site where it is to be used. Null when none is named, so it can't be approved. */
  site: string | null;
  isKnown: boolean;
  lookup: { kind: 'loading' | 'found' | 'missing'; line: string };
}

const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ');

type Say = Texts['say'];

function onePasswordLoginIdentity(
  say: Say,
  request: LoginRequest,
  state: ReadState<CredentialsState>,
  isSearching: boolean,
): LoginIdentity {
  const item = itemNamed(shownValue(state), request.credentialId);
  const site = request.targetSite ?? item?.sites[0] ?? null;
  const common = { title: item?.title ?? '', site };
  if (item) {
    const line = joined(
      say(text.onePassword),
      item.category,
      site ? siteTextOf(site) : undefined,
      item.vaultName,
    );
    return { ...common, isKnown: true, lookup: { kind: 'found', line } };
  }
  const isLoading = isSearching || state.status === 'loading';
  return {
    ...common,
    isKnown: false,
    lookup: isLoading
      ? { kind: 'loading', line: say(text.checking) }
      : { kind: 'missing', line: say(text.notInOnePassword) },
  };
}

function vaultLoginIdentity(
  say: Say,
  request: LoginRequest,
  state: ReadState<readonly VaultCredential[]>,
  isSearching: boolean,
): LoginIdentity {
  const saved = shownValue(state)?.find(({ id }) => id === request.credentialId);
  const found = saved && isAsTheBotSawIt(saved, request) ? saved : undefined;
  const site = request.targetSite ?? found?.sites[0] ?? null;
  const providerLabel = say(text.vault);
  const title = (request.addSite ? saved : found)?.title ?? '';
  if (found) {
    const line = joined(providerLabel, found.username, site ? siteTextOf(site) : undefined);
    return { title, site, isKnown: true, lookup: { kind: 'found', line } };
  }
  return {
    title,
    site,
    isKnown: false,
    lookup:
      isSearching || state.status === 'loading'
        ? { kind: 'loading', line: providerLabel }
        : { kind: 'missing', line: say(state.status === 'failed' ? text.vaultUnread : text.notInVault) },
  };
}

/** A login that was changed since may be another one by now, so it counts as missing. */
const isAsTheBotSawIt = (
  saved: VaultCredential,
  { catalogRevision }: Pick<LoginRequest, 'catalogRevision'>,
) => String(saved.updatedAtMs) === catalogRevision;

export function useLoginIdentity(request: LoginRequest): LoginIdentity {
  const say = useTranslate();
  const { credentials, orvoBotVault } = useClient();
  const { isInVault, credentialId, catalogRevision } = request;
  const [isSearching, setSearching] = useState(true);
  useEffect(() => {
    let isShown = true;
    const search: Promise<unknown> = isInVault
      ? findListed(orvoBotVault, (logins) =>
          logins.find((login) => login.id === credentialId && isAsTheBotSawIt(login, { catalogRevision })),
        )
      : findListed(credentials, (state) => itemNamed(state, credentialId));
    void search.then(() => isShown && setSearching(false));
    return () => {
      isShown = false;
    };
  }, [isInVault, credentialId, catalogRevision, orvoBotVault, credentials]);
  const vault = useStore(orvoBotVault.snapshots);
  const directory = useStore(credentials.snapshots);
  return isInVault
    ? vaultLoginIdentity(say, request, vault, isSearching)
    : onePasswordLoginIdentity(say, request, directory, isSearching);
}

/** The title of a login that was asked for earlier, if it has been read anyway: past requests ask no vault. */
export function useSeenLoginTitle(request: LoginRequest | AccessRequest): string | undefined {
  const { credentials, orvoBotVault } = useClient();
  const vault = useStore(orvoBotVault.snapshots);
  const directory = useStore(credentials.snapshots);
  if (request.kind !== 'browser-login') return undefined;
  const { isInVault, credentialId } = request;
  const login = isInVault
    ? shownValue(vault)?.find(({ id }) => id === credentialId)
    : itemNamed(shownValue(directory), credentialId);
  return login?.title || undefined;
}
