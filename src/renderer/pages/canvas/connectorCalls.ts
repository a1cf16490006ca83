import type { CanvasConnectorOutcome } from '../../../contracts/host/pages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

/** What became of a call that a button on a page made. */
export function pageConnectorCallText(
  { say }: Pick<Texts, 'say'>,
  { outcome, detail }: { outcome: CanvasConnectorOutcome; detail?: string },
  connectorName: string,
): string {
  switch (outcome) {
    case 'done':
    case 'failed':
      return detail ?? say(text.callFailed);
    case 'sent_not_recorded':
      return say(text.callNotRecorded, { connectorName });
    case 'unconfirmed':
      return say(text.callUnconfirmed, { connectorName });
    case 'not_connected':
      return say(text.notConnected, { connectorName });
    case 'refused':
      return detail ?? say(text.callRefused);
  }
}
