import type {
  ArgsOf as ArgsOfEntry,
  EdgeDeclaration,
  ResultOf as ResultOfEntry,
} from '../../foundation/edge/declaration.ts';
import { joinByName } from '../../foundation/joinByName.ts';
import type { HostEvents } from './mainEdgeEvents.ts';
import { accountMethods } from './methods/accounts.ts';
import { attachmentMethods } from './methods/attachments.ts';
import { botAccessMethods } from './methods/botAccess.ts';
import { botContentMethods } from './methods/botContents.ts';
import { botMethods } from './methods/bots.ts';
import { canvasAndDocumentMethods } from './methods/canvasesAndDocuments.ts';
import { cartMethods, libraryPinMethods, sidebarMethods } from './methods/cartAndPins.ts';
import { clientPersistenceMethods } from './methods/clientPersistence.ts';
import { computerMethods, updateMethods } from './methods/computerAndUpdates.ts';
import { connectorMethods, workspaceMethods } from './methods/connectors.ts';
import { credentialMethods } from './methods/credentials.ts';
import { desktopMountMethods } from './methods/desktopMount.ts';
import { devicePermissionMethods } from './methods/devicePermissions.ts';
import { embeddedContentMethods } from './methods/embeddedContent.ts';
import { experimentMethods } from './methods/experiments.ts';
import { localToolMethods } from './methods/localTools.ts';
import { meetingMethods } from './methods/meetings.ts';
import { messagingMethods } from './methods/messaging.ts';
import { passkeyMethods } from './methods/passkeys.ts';
import { privacyMethods } from './methods/privacy.ts';
import { slackAppMethods } from './methods/slackApp.ts';
import { speechMethods } from './methods/speech.ts';
import { tailnetMethods } from './methods/tailnets.ts';
import { teamBotMethods } from './methods/teamBots.ts';
import { teamMethods } from './methods/teams.ts';
import { teamsAppMethods } from './methods/teamsApp.ts';
import { telemetryReportMethods } from './methods/telemetryReports.ts';
import { usageAndBillingMethods } from './methods/usageAndBilling.ts';
import { vaultMethods } from './methods/vault.ts';
import { voiceHarnessMethods } from './methods/voiceHarness.ts';
import { windowMethods, settingMethods } from './methods/windowsAndSettings.ts';

const methods = joinByName('methods of the main edge', [
  accountMethods,
  passkeyMethods,
  teamMethods,
  privacyMethods,
  usageAndBillingMethods,
  windowMethods,
  desktopMountMethods,
  settingMethods,
  updateMethods,
  experimentMethods,
  clientPersistenceMethods,
  telemetryReportMethods,
  computerMethods,
  localToolMethods,
  devicePermissionMethods,
  botMethods,
  botAccessMethods,
  botContentMethods,
  teamBotMethods,
  slackAppMethods,
  teamsAppMethods,
  sidebarMethods,
  attachmentMethods,
  canvasAndDocumentMethods,
  libraryPinMethods,
  embeddedContentMethods,
  speechMethods,
  voiceHarnessMethods,
  meetingMethods,
  messagingMethods,
  connectorMethods,
  workspaceMethods,
  tailnetMethods,
  credentialMethods,
  vaultMethods,
  cartMethods,
]);

/** Between the pages and the host. Both sides are built with this one declaration. */
export const mainRpcEdge: EdgeDeclaration<typeof methods, HostEvents> = {
  edge: 'main',
  methods,
  hasEvents: true,
};

export type MainEdgeMethod = keyof typeof methods;
export type ArgsOf<Method extends MainEdgeMethod> = ArgsOfEntry<(typeof methods)[Method]>;
export type ResultOf<Method extends MainEdgeMethod> = ResultOfEntry<(typeof methods)[Method]>;
