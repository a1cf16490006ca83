import type { HostEvents } from '../../../../contracts/host/mainEdgeEvents.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';

export interface DictationSession {
  push(samples: Int16Array<ArrayBuffer>): void;
  /** Gives the whole text. Until then, `onText` goes on. */
  stop(): Promise<string>;
  cancel(): void;
}

export interface DictationListeners {
  onText(text: string): void;
  onEnded(): void;
}

type TextEvent = HostEvents['dictation-text'];

export interface DictationWish extends DictationListeners {
  /** What is spoken. Without it, the service finds out by itself. */
  language?: string | undefined;
}

export type DictationStarter = (wish: DictationWish) => Promise<DictationSession>;

export function createDictationStarter({
  desktop,
  onDictationCancelFailure,
}: {
  desktop: Pick<
    DesktopClient,
    'subscribe' | 'startDictation' | 'pushDictationAudio' | 'stopDictation' | 'cancelDictation'
  >;
  onDictationCancelFailure(error: unknown): void;
}): DictationStarter {
  return async ({ onText, onEnded, language }) => {
    // Text can overtake the answer that says whose it is.
    const early: TextEvent[] = [];
    let receive = (event: TextEvent): void => void early.push(event);
    const stopListening = desktop.subscribe({ 'dictation-text': (event) => receive(event) });
    const { sessionId } = await desktop
      .startDictation(language ? { language } : {})
      .catch((error: unknown) => {
        stopListening();
        throw error;
      });
    receive = (event) => {
      if (event.sessionId !== sessionId) return;
      if ('isEnded' in event) onEnded();
      else onText(event.text);
    };
    early.forEach(receive);

    let isClosed = false;
    let pushFailure: { error: unknown } | null = null;
    return {
      push(samples) {
        if (isClosed) return;
        desktop
          .pushDictationAudio({ sessionId, pcm16: new Uint8Array(samples.buffer) })
          .catch((error: unknown) => (pushFailure ??= { error }));
      },
      async stop() {
        isClosed = true;
        try {
          return (await desktop.stopDictation({ sessionId })).text;
        } catch (error) {
          // The earlier failure says more.
          throw pushFailure ? pushFailure.error : error;
        } finally {
          stopListening();
        }
      },
      cancel() {
        if (isClosed) return;
        isClosed = true;
        stopListening();
        desktop.cancelDictation({ sessionId }).catch(onDictationCancelFailure);
      },
    };
  };
}
