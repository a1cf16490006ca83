import type { Reported } from '../../contracts/host/telemetry/reportShape.ts';
import type { voiceCallConnect } from '../../contracts/host/telemetry/reports/clientFailure/voice.ts';

/** How far a call's connection got, for the crash report that may follow. */
export function formatVoiceCallConnectTags(
  report: Reported<typeof voiceCallConnect>,
): Record<string, string> {
  const tags = {
    phase: report.phase,
    call_id: report.callId,
    realtime_conversation_id: report.realtimeConversationId,
    elapsed_ms: rounded(report.elapsedMs),
    error_class: report.errorClass,
    close_code: rounded(report.closeCode),
    close_clean: report.closeClean,
    socket_open: report.socketOpen,
    session_created: report.sessionCreated,
    mic_ready: report.micReady,
    beat: rounded(report.beat),
  };
  const known = Object.entries(tags).filter(([, value]) => value !== undefined);
  return Object.fromEntries(known.map(([name, value]) => [name, String(value)]));
}

const rounded = (value: number | undefined) => (value === undefined ? undefined : Math.round(value));
