import { useEffect } from 'react';
import type { LoginRequest } from '../../../card-formats/credentialRequest.ts';
import type { CredentialsState } from '../../../contracts/host/onePassword.ts';
import type { VaultCredential } from '../../../contracts/host/vault.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { itemNamed } from '../../client/integrations/credentials/credentialsStore.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { siteTextOf } from '../../connectors/native/siteText.ts';
import { text } from './messages.ts';

/** The login that a request means, as the user knows it. */
export interface LoginIdentity {
  title: string;
  /** Where it is to be used. Null: nowhere is named, so it can't be approved. */
  site: string | null;
  providerLabel: string;
  isKnown: boolean;
  lookup: { kind: 'loading' | 'found' | 'missing'; line: string };
}

const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ');

type Say = Texts['say'];

function onePasswordLoginIdentity(
  say: Say,
  request: LoginRequest,
  state: ReadState<CredentialsState>,
): LoginIdentity {
  const item = itemNamed(shownValue(state), request.credentialId);
  const site = request.targetSite ?? item?.sites[0] ?? null;
  const common = { title: item?.title ?? '', site, providerLabel: say(text.onePassword) };
  if (item) {
    const line = joined(item.category, site ? siteTextOf(site) : undefined, item.vaultName);
    return { ...common, isKnown: true, lookup: { kind: 'found', line } };
  }
  const isLoading = state.status === 'loading';
  return {
    ...common,
    isKnown: false,
    lookup: isLoading
      ? { kind: 'loading', line: say(text.checking) }
      : { kind: 'missing', line: say(text.notInOnePassword) },
  };
}

/** A login that was changed since the Bot has seen it may be another one by now, so it counts as missing. */
function vaultLoginIdentity(
  say: Say,
  request: LoginRequest,
  state: ReadState<readonly VaultCredential[]>,
): LoginIdentity {
  const saved = shownValue(state)?.find(({ id }) => id === request.credentialId);
  const found = saved && String(saved.updatedAtMs) === request.catalogRevision ? saved : undefined;
  const site = request.targetSite ?? found?.sites[0] ?? null;
  const providerLabel = say(text.vault);
  const title = (request.addSite ? saved : found)?.title ?? '';
  if (found) {
    const line = joined(providerLabel, found.username, site ? siteTextOf(site) : undefined);
    return { title, site, providerLabel, isKnown: true, lookup: { kind: 'found', line } };
  }
  return {
    title,
    site,
    providerLabel,
    isKnown: false,
    lookup:
      state.status === 'loading'
        ? { kind: 'loading', line: providerLabel }
        : { kind: 'missing', line: say(state.status === 'failed' ? text.vaultUnread : text.notInVault) },
  };
}

export function useLoginIdentity(request: LoginRequest): LoginIdentity {
  const say = useTranslate();
  const { credentials, orvoBotVault } = useClient();
  const { isInVault } = request;
  // Both may have changed elsewhere since they were last read.
  useEffect(
    () => void (isInVault ? orvoBotVault.load() : credentials.load()),
    [isInVault, orvoBotVault, credentials],
  );
  const vault = useStore(orvoBotVault.snapshots);
  const directory = useStore(credentials.snapshots);
  return isInVault
    ? vaultLoginIdentity(say, request, vault)
    : onePasswordLoginIdentity(say, request, directory);
}
