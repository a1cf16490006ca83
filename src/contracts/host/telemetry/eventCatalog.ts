import { boxEvents } from './events/box.ts';
import { clientHealthEvents } from './events/clientHealth.ts';
import { connectorEvents } from './events/connectors.ts';
import { desktopEvents } from './events/desktop.ts';
import { hostEdgeEvents } from './events/hostEdges.ts';
import { onboardingEvents } from './events/onboarding.ts';
import { renderingEvents } from './events/rendering.ts';
import { sendingEvents } from './events/sending.ts';
import { telemetryEvents } from './events/telemetry.ts';
import { transcriptEvents } from './events/transcripts.ts';
import { updateAndUsageEvents } from './events/updatesAndUsage.ts';
import { voiceEvents } from './events/voice.ts';

/** Everything that the log of telemetry can say. */
export const TELEMETRY_EVENT_CATALOG = {
  ...telemetryEvents,
  ...desktopEvents,
  ...hostEdgeEvents,
  ...boxEvents,
  ...transcriptEvents,
  ...sendingEvents,
  ...renderingEvents,
  ...voiceEvents,
  ...updateAndUsageEvents,
  ...clientHealthEvents,
  ...connectorEvents,
  ...onboardingEvents,
} as const;
