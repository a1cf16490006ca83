import {
  credentialRequestOf,
  credentialResolutionOf,
} from '../../../../../card-formats/credentialRequest.ts';
import type { SendMessageEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { characterLines, detailsHeight, openCardHeight, requestBlocks } from './blocks.ts';

/** A name over a line of facts, with insets. */
const LOGIN_PX = 60;
const LABEL_PX = 42;

export function credentialRequestHeight(entry: SendMessageEntry): number | null {
  const request = credentialRequestOf(entry.message);
  if (!request) return null;
  const resolution = credentialResolutionOf(entry.credentialResolution);
  if (resolution === 'filling') return requestBlocks.settledPx;
  if (resolution) return requestBlocks.compactPx + detailsHeight(LOGIN_PX);
  const purposeLines = request.purpose ? characterLines(request.purpose) : 0;
  return request.kind === 'brokered-login'
    ? openCardHeight(purposeLines, ...request.labels.map(() => LABEL_PX))
    : openCardHeight(purposeLines + (request.addSite ? 2 : 1), LOGIN_PX);
}
