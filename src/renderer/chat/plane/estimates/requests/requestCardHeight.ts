import { connectorOffersOf } from '../../../../../card-formats/connectorOffers.ts';
import { phoneCallOf } from '../../../../../card-formats/phoneCall.ts';
import { currentStepOf, parseSetupChipId } from '../../../../../card-formats/teamSharedSetup.ts';
import type { SendMessageEntry, TranscriptEntry } from '../../../../../card-formats/transcriptEntry.ts';
import { CODE_HOSTS } from '../../../../../foundation/model/connectors/codeHosts.ts';
import { isPendingRequest } from '../../../../client/entries/targetedAsk.ts';
import { LAUNCH_CARD_PX } from '../../../cloud-agents/launchHeights.ts';
import { setupOf } from '../../../rows/setup/seenStatuses.ts';
import { approvalHeight, meetingConsentHeight, secretRequestHeight } from './approvalHeights.ts';
import { openCardHeight, requestBlocks } from './blocks.ts';
import { credentialRequestHeight } from './credentialRequestHeight.ts';
import { devicePermissionHeight, localToolPermissionHeight } from './permissionHeights.ts';
import { spendRequestHeight } from './spendRequestHeight.ts';
import { userFormHeight } from './userFormHeight.ts';

type Estimate = (entry: SendMessageEntry) => number | null;

const whilePending =
  (px: number): Estimate =>
  (entry) =>
    isPendingRequest(entry) ? px : requestBlocks.settledPx;

const CONNECTOR_ROW_PX = 124;
export const PAGE_CARD_PX = 286;
const SLACK_OFFER_PX = 78;

/** The height while they ask: once connected, a card has no button and half the height. */
function connectorOffersHeight({ message }: SendMessageEntry): number | null {
  const { length } = connectorOffersOf(message);
  return length === 0 ? null : 2 + length * CONNECTOR_ROW_PX;
}

/** Without a provider, each code host is offered. */
const codeHostHeight: Estimate = ({ message: { provider } }) =>
  typeof provider === 'string' ? 2 + CONNECTOR_ROW_PX : 46 + CODE_HOSTS.length * CONNECTOR_ROW_PX;

/** Each key has a name, its purpose and a field. */
const appSecretsHeight: Estimate = ({ message: { secrets } }) =>
  122 + 88 * (Array.isArray(secrets) ? secrets.length : 0);

const PHONE_CALL = { framePx: 72, recordingPx: 48, linePx: 26, mostLinesPx: 280, actionsPx: 53 };

/** Under the name, the card shows what was said and by whom, and buttons while the call goes on. */
function phoneCallHeight(entry: SendMessageEntry): number | null {
  const call = phoneCallOf(entry);
  if (!call) return null;
  const { framePx, recordingPx, linePx, mostLinesPx, actionsPx } = PHONE_CALL;
  const isOngoing = call.status !== 'ended';
  const linesPx = Math.min(mostLinesPx, Math.max(1, call.transcript?.length ?? 1) * linePx - 8);
  return framePx + linesPx + (isOngoing ? actionsPx : call.recording ? recordingPx : 0);
}

/** By the type of message. A new request card is a line here. */
const ESTIMATES = new Map<string, Estimate>([
  ['mivren-agent', () => LAUNCH_CARD_PX],
  ['app-secrets-request', appSecretsHeight],
  ['appearance-picker', () => openCardHeight(0, 296)],
  ['auto-review-approval', approvalHeight],
  // Its tabs over three rows, and no buttons.
  ['bot-resources', () => openCardHeight(0, 24, 144) - requestBlocks.actionsPx],
  // Its head over a preview.
  ['canvas', () => PAGE_CARD_PX],
  ['meeting-join-consent', meetingConsentHeight],
  ['secret-request', secretRequestHeight],
  ['connector', connectorOffersHeight],
  ['connectors', connectorOffersHeight],
  ['credential-request', credentialRequestHeight],
  ['email-offer', () => 2 + CONNECTOR_ROW_PX],
  ['onepassword-connect', () => 2 + CONNECTOR_ROW_PX],
  ['listener-connect', () => 2 + CONNECTOR_ROW_PX],
  ['scm-connect', codeHostHeight],
  ['slack-connect', () => SLACK_OFFER_PX],
  ['connector-grant', whilePending(openCardHeight(1))],
  ['cookie-origin-approval', whilePending(openCardHeight(2, 20))],
  ['local-tool-permission', localToolPermissionHeight],
  ['mobile-tool-permission', devicePermissionHeight],
  ['permission-request', devicePermissionHeight],
  ['phone-call', phoneCallHeight],
  ['publish-approval', () => openCardHeight(1, 36)],
  ['user-form', userFormHeight],
  ['virtual-card-approval', spendRequestHeight],
]);

const SETUP_CHIP_PX = 32;
/** Three rows to tick. */
const SETUP_LIST_PX = 160;

function setupChipHeight(entry: TranscriptEntry): number | null {
  const [chip, setup] = [parseSetupChipId(entry.id), setupOf(entry)];
  if (!chip || !setup) return null;
  return currentStepOf(setup)?.kind === chip.kind ? openCardHeight(1, SETUP_LIST_PX) : SETUP_CHIP_PX;
}

/** Null for an entry that is no request card. */
export function requestCardHeight(entry: TranscriptEntry): number | null {
  if (entry.kind === 'event') return setupChipHeight(entry);
  if (entry.kind !== 'send-message') return null;
  if (entry.boxRequestId) return entry.boxResolution ? requestBlocks.settledPx : openCardHeight(1);
  return ESTIMATES.get(entry.message.type)?.(entry) ?? null;
}
