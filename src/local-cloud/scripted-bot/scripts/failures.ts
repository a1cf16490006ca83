import { type Script, ScriptedFailure } from '../turn.ts';

const summaries: Record<string, string> = {
  rate_limit: 'Too many requests. Try again in a minute.',
  usage_limit: 'This week’s usage is spent.',
  timeout: 'The answer took too long.',
  unpaid_invoice: 'An invoice is unpaid.',
  box_updating: 'The computer is being updated.',
  provider_content_blocked: 'The model’s provider blocked this message.',
};

export const failures: Record<string, Script> = {
  async fail(turn) {
    const code = turn.rest || 'rate_limit';
    // Long enough for the turn to be seen running.
    await turn.wait(300);
    throw new ScriptedFailure(code, summaries[code] ?? 'The turn failed.');
  },
  async retry(turn) {
    const { account, prompt } = turn;
    account.bots.change(prompt.agentId, { isRetrying: true });
    try {
      await turn.wait(5000);
    } finally {
      account.bots.change(prompt.agentId, { isRetrying: false });
    }
    await turn.say('The second try went well.');
  },
};
