import { fillHistory } from '../../world/setup/history.ts';
import type { Script } from '../turn.ts';

const HISTORY_LENGTH = 500;
const LONGEST_HISTORY = 20_000;

/** What can happen to a transcript besides a new message. */
export const changes: Record<string, Script> = {
  async edit(turn) {
    const last = turn.ownLast();
    if (!last) return turn.say('I have no message to edit yet.');
    turn.transcript.update(last.id, {
      message: { type: 'text', content: turn.rest || 'I changed my mind.' },
    });
  },
  async remove(turn) {
    const last = turn.ownLast();
    if (!last) return turn.say('I have no message to remove yet.');
    turn.transcript.remove(last.id);
  },
  clear: (turn) => turn.transcript.clear(),
  /** Replaces what was there, so that times keep rising. */
  history(turn) {
    const { transcript, prompt, rest } = turn;
    transcript.clear();
    const rows = Math.min(Number.parseInt(rest, 10) || HISTORY_LENGTH, LONGEST_HISTORY);
    fillHistory(transcript, { rows, untilMs: prompt.entry.timestampMs });
  },
  /** Writes an entry that the app doesn't know, as a newer backend would. */
  unknown({ transcript }) {
    transcript.append({ kind: 'hologram', title: 'A hologram' });
    transcript.append({
      kind: 'send-message',
      streaming: false,
      message: { type: 'hologram', title: 'A hologram', text: 'It turns slowly.' },
    });
  },
};
