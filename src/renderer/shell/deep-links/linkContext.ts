import type { Client } from '../../client/client.ts';
import type { ShellActions } from '../../client/shellActions.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { EntrypointLink } from '../../platform/navigation/entrypointLink.ts';
import { captureError } from '../../platform/errorReports.ts';

export interface LinkContext {
  client: Client;
  texts: Texts;
  shell: Pick<ShellActions, 'importBotTemplate' | 'openThread' | 'openPane' | 'openSettings'>;
  navigation: { open(link: EntrypointLink): unknown };
  isFromOutside?: boolean;
  /** Closes what covers the chat. */
  dismissStage(): void;
}

/** Returns a function that says whether the user has gone to a chat, or to another account, since this call. */
export function watchSelection({ client: { selection } }: LinkContext): () => boolean {
  const count = selection.readSelectCount();
  return () => selection.readSelectCount() !== count;
}

export function focusAgent(
  { client, dismissStage }: LinkContext,
  request: { id: string; prompt?: string; isFromOutside?: boolean },
): void {
  dismissStage();
  client.desktopWindow.ingestFocusAgent(request);
}

export const reportRejection = (
  reason: 'agent-no-access' | 'agent-not-in-roster' | 'no-main-agent' | 'team-bots-unavailable',
): void =>
  captureError(`[tamb] deep-link: rejected reason=${reason}`, {
    area: 'deep-link',
    level: 'warning',
    tags: { 'tamb.deep_link_outcome': reason.replaceAll('-', '_') },
  });
