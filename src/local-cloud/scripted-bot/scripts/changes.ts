import type { Script } from '../turn.ts';

const DAY_MS = 86_400_000;
const HISTORY_LENGTH = 500;

/** What can happen to a transcript besides a new message. */
export const changes: Record<string, Script> = {
  async edit(turn) {
    const last = turn.ownLast();
    if (!last) return turn.say('There is nothing of mine to edit yet.');
    turn.transcript.update(last.id, {
      message: { type: 'text', content: turn.rest || 'I changed my mind.' },
    });
  },
  async remove(turn) {
    const last = turn.ownLast();
    if (!last) return turn.say('There is nothing of mine to remove yet.');
    turn.transcript.remove(last.id);
  },
  clear: (turn) => turn.transcript.clear(),
  /** Takes the place of what was there, so that times keep rising. */
  history(turn) {
    const { transcript, prompt } = turn;
    transcript.clear();
    for (let at = 0; at < HISTORY_LENGTH; at++) {
      const timestampMs = prompt.entry.timestampMs - (HISTORY_LENGTH - at) * (DAY_MS / 8);
      const content = `${at % 2 ? 'Answer' : 'Question'} ${Math.floor(at / 2) + 1}`;
      if (at % 2)
        transcript.append({ kind: 'send-message', timestampMs, message: { type: 'text', content } });
      else transcript.append({ kind: 'message', role: 'user', timestampMs, content });
    }
  },
  /** As from a newer backend than the app knows. */
  unknown({ transcript }) {
    transcript.append({ kind: 'hologram', title: 'A hologram' });
    transcript.append({
      kind: 'send-message',
      streaming: false,
      message: { type: 'hologram', title: 'A hologram', text: 'It turns slowly.' },
    });
  },
};
