import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { payloadRead } from '../../../foundation/validate/payload.ts';
import { parseHeapMetricsReport } from '../heapMetrics.ts';
import { telemetryReportArgs } from '../telemetry/reportArgs.ts';
import { artifactEngagementReport, cloudAgentArtifactReport } from '../telemetry/reports/artifacts.ts';
import { botCreateReport, botShareReport, botSuggestionsReport } from '../telemetry/reports/bots.ts';
import {
  accessBlockedReport,
  boxVisibilityReport,
  openComputerReport,
  rebuildLifecycleReport,
  vncLivenessReport,
  vncSessionReport,
} from '../telemetry/reports/box.ts';
import { clientFailureReport } from '../telemetry/reports/clientFailure.ts';
import { codeHighlightReport, diagramRenderedReport } from '../telemetry/reports/codeAndDiagrams.ts';
import { customConnectorReport, marketplaceSearchReport } from '../telemetry/reports/connectors.ts';
import {
  agentLoadReport,
  agentsUnreachableReport,
  conversationNote,
  pageFailureReport,
  recoveryActionReport,
  transcriptHistoryDepthReport,
} from '../telemetry/reports/conversations.ts';
import {
  flightBookOnClickReport,
  referralReport,
  shoppingCardActionReport,
  sidebarActionReport,
  trainingOptInReport,
  updatePromptReport,
  usageWarningReport,
} from '../telemetry/reports/offers.ts';
import {
  memoryImportActionReport,
  onboardingAttributionReport,
  onboardingCompletedReport,
  onboardingStepReport,
  signinGateReport,
} from '../telemetry/reports/onboarding.ts';
import {
  reactionAckReport,
  renderStreamReport,
  renderTtfrReport,
  sendAckReport,
  sendLatencyReport,
  turnClientOutcomeReport,
  turnClientStartReport,
} from '../telemetry/reports/sending.ts';
import { reconciliationReport } from '../telemetry/reports/transcripts.ts';
import type { ReportShape } from '../telemetry/reportShape.ts';

const report = <T extends object>(shape: ReportShape<T>) => rpcMethod().args(telemetryReportArgs(shape));

/** The host keeps the fields of a report that its shape names, and drops the rest. */
export const telemetryReportMethods = {
  reportAgentLoad: report(agentLoadReport),
  reportAgentsUnreachable: report(agentsUnreachableReport),
  reportRecoveryAction: report(recoveryActionReport),
  reportTranscriptHistoryDepth: report(transcriptHistoryDepthReport),

  reportSendLatency: report(sendLatencyReport),
  reportSendAck: report(sendAckReport),
  reportTurnClientStart: report(turnClientStartReport),
  reportTurnClientOutcome: report(turnClientOutcomeReport),
  reportReactionAck: report(reactionAckReport),
  reportRenderTtfr: report(renderTtfrReport),
  reportRenderStream: report(renderStreamReport),

  reportReconciliation: report(reconciliationReport),

  reportAccessBlocked: report(accessBlockedReport),
  reportRebuildLifecycle: report(rebuildLifecycleReport),
  reportBoxVisibility: report(boxVisibilityReport),
  reportVncSession: report(vncSessionReport),
  reportVncLiveness: report(vncLivenessReport),
  reportOpenComputer: report(openComputerReport),

  reportBotShare: report(botShareReport),
  reportBotCreate: report(botCreateReport),
  reportBotSuggestions: report(botSuggestionsReport),

  reportCustomConnector: report(customConnectorReport),
  reportMarketplaceSearch: report(marketplaceSearchReport),

  reportArtifactEngagement: report(artifactEngagementReport),
  reportCloudAgentArtifact: report(cloudAgentArtifactReport),

  reportCodeHighlight: report(codeHighlightReport),
  reportDiagramRendered: report(diagramRenderedReport),

  reportUpdatePrompt: report(updatePromptReport),
  reportUsageWarning: report(usageWarningReport),
  reportReferral: report(referralReport),
  reportTrainingOptIn: report(trainingOptInReport),
  reportFlightBookOnClick: report(flightBookOnClickReport),
  reportShoppingCardAction: report(shoppingCardActionReport),
  reportSidebarAction: report(sidebarActionReport),

  reportSigninGate: report(signinGateReport),
  reportOnboardingStep: report(onboardingStepReport),
  reportOnboardingCompleted: report(onboardingCompletedReport),
  reportOnboardingAttribution: report(onboardingAttributionReport),
  reportMemoryImportAction: report(memoryImportActionReport),

  reportClientFailure: report(clientFailureReport),
  reportPageFailure: report(pageFailureReport),
  reportHeapMetrics: rpcMethod().args(payloadRead('heap metrics report', parseHeapMetricsReport)),
  /** Which conversation a crash belongs to. */
  noteSentryConversation: report(conversationNote),
};
