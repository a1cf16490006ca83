import type { HostCore } from '../../main-core/hostCore.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import type { HostArea, MainEdgeHandlers } from '../hostArea.ts';
import { whenPageLeaves } from '../main-edge/whenPageLeaves.ts';
import { withoutFailureMessages } from '../main-edge/withoutMessages.ts';
import { createDictationSessions } from './dictationSessions.ts';
import { createSpeechSynthesisClient } from './speechSynthesisClient.ts';
import { createTranscriptionClient } from './transcriptionClient.ts';

export interface SpeechArea extends HostArea {
  isDictating(): boolean;
}

/** Dictation and reading aloud: pages have microphone and loudspeaker, and the backend the models. */
export function createSpeechArea({
  core,
  access,
}: {
  core: Pick<HostCore, 'clock' | 'pages' | 'emitToPages'>;
  access: BackendAccess;
}): SpeechArea {
  const transcription = createTranscriptionClient({ access, clock: core.clock });
  const synthesis = createSpeechSynthesisClient({ access, clock: core.clock });
  const sessions = createDictationSessions({
    openStream: transcription.openDictation,
    emitText: (event) => core.emitToPages('dictation-text', event),
    whenPageLeaves: (page, onLeft) => whenPageLeaves(core.pages, page, onLeft),
  });
  const handlers = {
    transcribeAudio: transcription.transcribe,
    synthesizeSpeech: synthesis.synthesize,
    startDictation: async ({ language }, { sender }) => ({ sessionId: sessions.start(sender, language) }),
    pushDictationAudio: async ({ sessionId, pcm16 }) => sessions.pushAudio(sessionId, pcm16),
    stopDictation: ({ sessionId }) => sessions.stop(sessionId),
    cancelDictation: async ({ sessionId }) => sessions.cancel(sessionId),
  } satisfies Partial<MainEdgeHandlers>;
  return {
    name: 'speech',
    // A failure may quote what was said.
    handlers: [withoutFailureMessages(handlers)],
    noteAccountDeparted: sessions.endAll,
    noteTeamChanged: null,
    isDictating: sessions.isLive,
    dispose: sessions.endAll,
  };
}
