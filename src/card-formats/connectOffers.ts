import { isCodeHost, type CodeHost } from '../foundation/model/connectors/codeHosts.ts';

/** A Bot's offer to listen on a platform of the user's. */
export interface ListenerOffer {
  platform: string;
  reason: string | null;
}

/** A Bot's wish to work with the user's code. */
export interface CodeHostOffer {
  /** Null: the user says where the code is. */
  provider: CodeHost | null;
  reason: string | null;
  /** The one repository that it is about, as "owner/name". */
  repo: string | null;
}

const textOf = (value: unknown) => (typeof value === 'string' && value.trim() !== '' ? value.trim() : null);

export function listenerOfferOf(message: Readonly<Record<string, unknown>>): ListenerOffer | null {
  const platform = textOf(message.platform);
  return platform === null ? null : { platform, reason: textOf(message.reason) };
}

export function codeHostOfferOf(message: Readonly<Record<string, unknown>>): CodeHostOffer {
  const provider = textOf(message.provider);
  return {
    provider: provider !== null && isCodeHost(provider) ? provider : null,
    reason: textOf(message.reason),
    repo: textOf(message.repo),
  };
}

export const slackOfferReasonOf = (message: Readonly<Record<string, unknown>>): string | null =>
  textOf(message.reason);
