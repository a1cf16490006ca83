import { variants } from '../reportShape.ts';
import {
  chipFirstContent,
  connectAppsReady,
  connectorAuthClicked,
  connectorCard,
  connectorCardRendered,
} from './clientFailure/connectors.ts';
import {
  clientResource,
  clientRestore,
  paneBoundary,
  policyStopped,
  rendererBoundaryCaught,
  sendQueuedFlush,
} from './clientFailure/health.ts';
import { clientPersistence } from './clientFailure/persistence.ts';
import {
  cloudAgentInfoRead,
  mediaVideoError,
  transcriptFirstLayout,
  transcriptPaintRowsChanged,
  unclaimedCardKey,
} from './clientFailure/transcript.ts';
import {
  voiceCall,
  voiceCallConnect,
  voiceCallDelivery,
  voiceCallFault,
  voiceMemo,
} from './clientFailure/voice.ts';

/** The one report method for everything that a page noticed and that has no method of its own. */
export const clientFailureReport = variants('kind', {
  client_resource: clientResource,
  policy_stopped: policyStopped,
  renderer_boundary_caught: rendererBoundaryCaught,
  send_queued_flush: sendQueuedFlush,
  client_persistence: clientPersistence,
  connector_auth_clicked: connectorAuthClicked,
  connector_card_shown: connectorCard,
  connector_card_clicked: connectorCard,
  unclaimed_card_key: unclaimedCardKey,
  pane_boundary: paneBoundary,
  media_video_error: mediaVideoError,
  transcript_paint_rows_changed: transcriptPaintRowsChanged,
  voice_call: voiceCall,
  voice_call_connect: voiceCallConnect,
  voice_call_fault: voiceCallFault,
  voice_call_delivery: voiceCallDelivery,
  voice_memo: voiceMemo,
  client_restore: clientRestore,
  transcript_first_layout: transcriptFirstLayout,
  cloud_agent_info_read: cloudAgentInfoRead,
  connector_card_rendered: connectorCardRendered,
  chip_first_content: chipFirstContent,
  connect_apps_ready: connectAppsReady,
});
