import type { Texts } from '../messages/texts.ts';
import { messages } from './messages.ts';

/** An organization's administrator has to allow the app first. */
export interface AdminBlock {
  applicationId?: string;
  /** The digits of the identity provider's own error code. */
  aadsts?: string;
  blockedAtMs: number;
}

/** What the administrator needs to know, a line each. */
export function adminBlockDetailLines(
  { applicationId, aadsts, blockedAtMs }: AdminBlock,
  serverName: string,
  { say }: Pick<Texts, 'say'>,
): string[] {
  const name = serverName.trim();
  return [
    ...(name ? [say(messages.adminBlockConnector, { serverName: name })] : []),
    ...(applicationId ? [say(messages.adminBlockApplicationId, { applicationId })] : []),
    ...(aadsts ? [say(messages.adminBlockErrorCode, { errorCode: `AADSTS${aadsts}` })] : []),
    say(messages.adminBlockTime, { isoTime: new Date(blockedAtMs).toISOString() }),
  ];
}
