import { accountArea } from './account/area.ts';
import { agentRequestArea } from './agent-requests/area.ts';
import { attachmentArea } from './attachments/area.ts';
import { botContentArea } from './bot-contents/area.ts';
import { botArea } from './bots/area.ts';
import { boxArea } from './box/area.ts';
import { cardArea } from './cards/area.ts';
import { carryOverArea } from './carry-over/area.ts';
import { cartArea } from './cart/area.ts';
import { cloudAgentArea } from './cloud-agents/area.ts';
import { conversationArea } from './conversations/area.ts';
import { documentArea } from './documents/area.ts';
import { egressArea } from './egress/area.ts';
import { feedbackArea } from './feedback/area.ts';
import { frameArea } from './frames/area.ts';
import { integrationArea } from './integrations/area.ts';
import { inviteArea } from './invites/area.ts';
import { libraryArea } from './library/area.ts';
import { mcpArea } from './mcp/area.ts';
import { mcpSignInArea } from './mcp-sign-in/area.ts';
import { meetingArea } from './meetings/area.ts';
import { offerArea } from './offers/area.ts';
import { canvasArea } from './pages/area.ts';
import { onePasswordArea } from './one-password/area.ts';
import type { CloudArea, CloudParts } from './parts.ts';
import { searchArea } from './search/area.ts';
import { placesArea } from './places/area.ts';
import { scriptedBotArea } from './scripted-bot/area.ts';
import { sharingArea } from './sharing/area.ts';
import { siteArea } from './sites/area.ts';
import { slackAppArea } from './slack-app/area.ts';
import { speechArea } from './speech/area.ts';
import { taskArea } from './tasks/area.ts';
import { routineArea } from './tasks/routineArea.ts';
import { subagentArea } from './tasks/subagentArea.ts';
import { telemetryArea } from './telemetry/area.ts';
import { templateArea } from './templates/area.ts';
import { teamsAppArea } from './teams-app/area.ts';
import { textingArea } from './texting/area.ts';
import { updateArea } from './updates/area.ts';
import { usageArea } from './usage/area.ts';
import { userComputerArea } from './user-computer/area.ts';
import { vaultArea } from './vault/area.ts';
import { voiceArea } from './voice/area.ts';
import { walletArea } from './wallet/area.ts';

export const areas: readonly ((parts: CloudParts) => CloudArea)[] = [
  accountArea,
  boxArea,
  egressArea,
  botArea,
  botContentArea,
  conversationArea,
  scriptedBotArea,
  cardArea,
  placesArea,
  cartArea,
  carryOverArea,
  feedbackArea,
  agentRequestArea,
  attachmentArea,
  searchArea,
  integrationArea,
  slackAppArea,
  teamsAppArea,
  sharingArea,
  inviteArea,
  siteArea,
  taskArea,
  routineArea,
  subagentArea,
  telemetryArea,
  templateArea,
  textingArea,
  meetingArea,
  userComputerArea,
  vaultArea,
  walletArea,
  updateArea,
  usageArea,
  offerArea,
  onePasswordArea,
  voiceArea,
  speechArea,
  mcpArea,
  mcpSignInArea,
  frameArea,
  canvasArea,
  documentArea,
  libraryArea,
  cloudAgentArea,
];
