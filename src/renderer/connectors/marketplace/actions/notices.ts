import type { McpAuthenticateResult } from '../../../../contracts/host/connectors.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { configRefusalTextOf, signInProblemText } from '../../../client/integrations/mcp/connectorTexts.ts';
import { text } from './messages.ts';

/** What an action did, or why it didn't. The marketplace shows one at a time. */
export interface MarketplaceNotice {
  kind: 'success' | 'pending' | 'error';
  text: string;
  /** What it is about, where the text doesn't say so. */
  subject?: string;
  /** A server that can be used from now on. */
  serverId?: string;
  /** The same for one whose id isn't known before it is listed. */
  serverName?: string;
}

/** A success hides no failure of something else that ran at the same time. Each press clears the last notice. */
export const noticeAfter = (
  shown: MarketplaceNotice | null,
  next: MarketplaceNotice | null,
): MarketplaceNotice | null => (shown?.kind === 'error' && next?.kind !== 'error' ? shown : next);

const success = (words: string): MarketplaceNotice => ({ kind: 'success', text: words });
const failure = (words: string): MarketplaceNotice => ({ kind: 'error', text: words });

/** How a sign-in began, or why it didn't. */
export function authNoticeOf(texts: Pick<Texts, 'say'>, result: McpAuthenticateResult): MarketplaceNotice {
  const { say } = texts;
  const name = result.serverName;
  if (result.status === 'started') return { kind: 'pending', text: say(text.signInStarted, { name }) };
  if (result.status === 'already-authenticated') return success(say(text.alreadyConnected, { name }));
  if (result.status === 'privacy-mode-required')
    return failure(say(result.confirmFailed ? text.confirmFailed : text.needsPrivacyMode, { name }));
  return failure(signInProblemText(result, texts) ?? say(text.failed));
}

export interface AddedServers {
  errorMessage?: string;
  failed: readonly string[];
  added: number;
}

/** How many servers a plugin brought, or which of them didn't come up. */
export function addServersNoticeOf(
  { say }: Pick<Texts, 'say'>,
  name: string,
  { errorMessage, failed, added }: AddedServers,
): MarketplaceNotice {
  if (errorMessage || failed.length > 0) {
    const detail = errorMessage ?? say(text.serversFailed, { names: failed.join(', ') });
    return failure(say(text.addFailed, { name, detail }));
  }
  return success(added > 0 ? say(text.serversAdded, { count: added, name }) : say(text.nothingNew, { name }));
}

/** The host's own reason, if it has one that is written for people. */
export const failureNoticeOf = (texts: Pick<Texts, 'say'>, error: unknown): MarketplaceNotice =>
  failure(configRefusalTextOf(error, texts) ?? texts.say(text.failed));
