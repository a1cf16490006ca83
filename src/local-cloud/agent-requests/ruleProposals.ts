import { KEEP_RULES, type ProposedRule, type RuleProposal } from '../../card-formats/ruleProposal.ts';
import type { Script } from '../scripted-bot/turn.ts';

const LISTING = 'Listing the files in a folder';
const mailing: RuleProposal['steps'][number] = {
  prompt: 'Which e-mails may go out without asking?',
  options: [
    {
      value: 'colleagues',
      change: { kind: 'add', effect: 'allow', text: 'Sending e-mail to colleagues' },
      description: 'Everybody in your team’s list',
    },
    {
      value: 'meeting-notes',
      change: { kind: 'add', effect: 'allow', text: 'Sending notes to those who were in the meeting' },
    },
  ],
};
const paying: RuleProposal['steps'][number] = {
  prompt: 'And what should always wait for you?',
  options: [
    {
      value: 'payments',
      change: { kind: 'add', effect: 'ask_first', text: 'Paying for anything over $20' },
      description: 'Smaller amounts go by your other rules',
    },
  ],
};

const proposals: Record<string, RuleProposal | undefined> = {
  one: { steps: [{ options: paying.options }] },
  change: {
    steps: [
      {
        options: [
          {
            value: 'wider',
            change: {
              kind: 'update',
              effect: 'allow',
              text: 'Listing or counting the files in a folder',
              replaces: LISTING,
            },
          },
          { value: 'delete', change: { kind: 'delete', effect: 'allow', text: LISTING } },
        ],
      },
    ],
  },
};

const labelOf = ({ change, value }: ProposedRule) => ({ value, label: change.text });

/** The Bot asks whether the user's rules may change. An app that knows no proposals shows the rules as options. */
export const rules: Script = async (turn) => {
  const ruleProposal = proposals[turn.rest] ?? { steps: [mailing, paying] };
  const options = ruleProposal.steps.flatMap((step) => step.options);
  const prompt = 'May I change your rules?';
  const helpText = 'I had to ask you five times this week.';
  const widget = { prompt, helpText, options: options.map(labelOf), multiSelect: true, ruleProposal };
  const answer = await turn.ask({
    message: { type: 'widget', widget },
    reason: prompt,
    skipped: { widgetSkipped: true },
  });
  if (answer === undefined) return;
  const saved = answer.split('\n').filter((value) => value !== '' && value !== KEEP_RULES);
  await turn.say(
    saved.length === 0 ? 'All right, your rules stay.' : `Thank you. That was: ${saved.join(', ')}.`,
  );
};
