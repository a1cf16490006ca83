import { randomUUID } from 'node:crypto';
import type { Script } from '../turn.ts';

const days = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'].map((label) => ({
  value: label.slice(0, 3).toLowerCase(),
  label,
}));

export const questions: Record<string, Script> = {
  async ask(turn) {
    const multiSelect = turn.rest === 'many';
    const prompt = multiSelect ? 'Which days?' : 'Which day?';
    const answer = await turn.ask({
      message: { type: 'widget', widget: { prompt, options: days, allowCustom: true, multiSelect } },
      reason: prompt,
      skipped: { widgetSkipped: true },
    });
    if (answer === undefined) return;
    await turn.say(answer === '' ? 'Never mind, then.' : `You chose ${answer}.`);
  },
  async approve(turn) {
    const approval = { requestId: randomUUID(), status: 'pending', surface: 'shell', command: 'ls' };
    const message = { type: 'auto-review-approval', approval };
    const answer = await turn.ask({
      message,
      reason: 'Run ls',
      skipped: { message: { ...message, approval: { ...approval, status: 'expired' } } },
    });
    if (answer === undefined) return;
    await turn.say(answer === 'denied' ? 'All right, I left it alone.' : 'I ran it: notes.txt, photos');
  },
};
