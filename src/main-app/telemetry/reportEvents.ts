import type { MainEdgeMethod } from '../../contracts/host/mainEdge.ts';
import type { TELEMETRY_EVENT_CATALOG } from '../../contracts/host/telemetry/eventCatalog.ts';
import * as box from '../../contracts/host/telemetry/events/box.ts';
import * as health from '../../contracts/host/telemetry/events/clientHealth.ts';
import * as connectors from '../../contracts/host/telemetry/events/connectors.ts';
import * as onboarding from '../../contracts/host/telemetry/events/onboarding.ts';
import * as rendering from '../../contracts/host/telemetry/events/rendering.ts';
import * as sending from '../../contracts/host/telemetry/events/sending.ts';
import * as transcripts from '../../contracts/host/telemetry/events/transcripts.ts';
import * as usage from '../../contracts/host/telemetry/events/updatesAndUsage.ts';
import * as voice from '../../contracts/host/telemetry/events/voice.ts';

type ReportMethod = Extract<MainEdgeMethod, `report${string}`>;
type Event = keyof typeof TELEMETRY_EVENT_CATALOG;

/** The event that a page's report becomes. */
export const REPORT_EVENTS = {
  reportAgentLoad: transcripts.AGENT_LOAD_EVENT,
  reportAgentsUnreachable: box.AGENTS_UNREACHABLE_EVENT,
  reportRecoveryAction: box.RECOVERY_ACTION_EVENT,
  reportTranscriptHistoryDepth: transcripts.TRANSCRIPT_HISTORY_DEPTH_EVENT,

  reportSendLatency: sending.SEND_EVENT,
  reportTurnClientOutcome: sending.TURN_CLIENT_OUTCOME_EVENT,

  reportAccessBlocked: box.ACCESS_BLOCKED_EVENT,
  reportVncSession: box.VNC_SESSION_EVENT,
  reportVncLiveness: box.VNC_LIVENESS_EVENT,
  reportOpenComputer: box.OPEN_COMPUTER_EVENT,

  reportCustomConnector: connectors.CUSTOM_CONNECTOR_EVENT,
  reportMarketplaceSearch: connectors.MARKETPLACE_SEARCH_EVENT,
  reportCloudAgentArtifact: connectors.CLOUD_AGENT_ARTIFACT_EVENT,
  reportCodeHighlight: rendering.CODE_HIGHLIGHT_EVENT,

  reportUpdatePrompt: usage.UPDATE_PROMPT_EVENT,
  reportUsageWarning: usage.USAGE_WARNING_EVENT,
  reportFlightBookOnClick: usage.FLIGHTS_BOOK_ON_CLICK_EVENT,
  reportShoppingCardAction: usage.SHOPPING_CARD_ACTION_EVENT,
  reportSidebarAction: onboarding.SIDEBAR_ACTION_EVENT,

  reportOnboardingStep: onboarding.ONBOARDING_STEP_EVENT,
  reportOnboardingCompleted: onboarding.ONBOARDING_COMPLETED_EVENT,
  reportOnboardingAttribution: onboarding.ONBOARDING_ATTRIBUTION_EVENT,
  reportMemoryImportAction: onboarding.MEMORY_IMPORT_ACTION_EVENT,
  reportHeapMetrics: health.RENDERER_HEAP_EVENT,
} as const satisfies Partial<Record<ReportMethod, Event>>;

/** The same for `reportClientFailure`, by its kind. */
export const CLIENT_FAILURE_EVENTS = {
  client_resource: health.CLIENT_RESOURCE_EVENT,
  policy_stopped: health.POLICY_STOPPED_EVENT,
  renderer_boundary_caught: health.RENDERER_BOUNDARY_CAUGHT_EVENT,
  send_queued_flush: sending.SEND_QUEUED_FLUSH_EVENT,
  client_persistence: health.CLIENT_PERSISTENCE_EVENT,
  connector_auth_clicked: connectors.CONNECTOR_AUTH_CLICKED_EVENT,
  connector_card_shown: connectors.CONNECTOR_CARD_SHOWN_EVENT,
  connector_card_clicked: connectors.CONNECTOR_CARD_CLICKED_EVENT,
  unclaimed_card_key: rendering.UNCLAIMED_CARD_KEY_EVENT,
  pane_boundary: rendering.PANE_BOUNDARY_EVENT,
  media_video_error: rendering.MEDIA_VIDEO_ERROR_EVENT,
  transcript_paint_rows_changed: transcripts.TRANSCRIPT_PAINT_ROWS_CHANGED_EVENT,
  voice_call: voice.VOICE_CALL_EVENT,
  voice_call_connect: voice.VOICE_CALL_CONNECT_EVENT,
  voice_call_fault: voice.VOICE_CALL_FAULT_EVENT,
  voice_call_delivery: voice.VOICE_CALL_DELIVERY_EVENT,
  voice_memo: voice.VOICE_MEMO_EVENT,
  client_restore: health.CLIENT_RESTORE_EVENT,
  transcript_first_layout: transcripts.TRANSCRIPT_FIRST_LAYOUT_EVENT,
  cloud_agent_info_read: rendering.CLOUD_AGENT_INFO_READ_EVENT,
  connector_card_rendered: rendering.CONNECTOR_CARD_RENDERED_EVENT,
  chip_first_content: rendering.CHIP_FIRST_CONTENT_EVENT,
  connect_apps_ready: rendering.CONNECT_APPS_READY_EVENT,
} as const satisfies Record<string, Event>;
