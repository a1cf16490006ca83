import { lineCloseCodes } from '../../../../foundation/voice-call/realtimeWire.ts';
import type { CloseRecord } from './callFailure.ts';
import type { CallPhase } from './callPhases.ts';

/** After so many, the next line isn't dropped for being silent: something on the way may swallow the pings. */
const MAX_SILENT_PATH_REDIALS = 2;

export const VoiceCallCloseRules = {
  closeIsRecoverable({ reason, closeCode, failure, recoverable }: CloseRecord, phase: CallPhase): boolean {
    if (phase !== 'live' && phase !== 'reconnecting') return false;
    if (reason === 'hang_up' || (reason === 'remote' && closeCode === lineCloseCodes.refused)) return false;
    const isForMicrophone =
      failure?.kind === 'microphone_unavailable' || failure?.kind === 'microphone_prompt_unanswered';
    return recoverable && !isForMicrophone;
  },
  isSilentPathDrop: ({ reason, cause }: CloseRecord): boolean =>
    reason === 'remote' && cause?.close === 'heartbeat',
  watchesForSilence: (silentPathRedials: number): boolean => silentPathRedials < MAX_SILENT_PATH_REDIALS,
};
