import { anyValue, text } from '../validate/namedValidators.ts';
import { type Checked, rpcObject, rpcRecord } from '../validate/rpcValidator.ts';
import { VOICE_CALL_SEARCH_MISS_FALLBACKS, VOICE_CALL_SEARCH_SCOPES } from './conversationSearch.ts';

export const VOICE_CALL_NUDGE_MAIN_TOOL = 'send_task';
export const VOICE_CALL_HANGUP_TOOL = 'end_the_call';
export const VOICE_CALL_TRANSFER_TOOL = 'transfer_the_call';
export const VOICE_CALL_SEARCH_CONVERSATIONS_TOOL = 'search_conversations';

// The model can't call these. News is written into its conversation under these names.
export const VOICE_CALL_WORK_LANDED_TOOL = 'work_landed';
export const VOICE_CALL_WORK_STARTED_TOOL = 'work_started';
export const VOICE_CALL_OVERHEARD_TOOL = 'overheard_updates';
export const VOICE_CALL_USER_MESSAGE_TOPIC = 'user_message';

/** What the model reads when a task couldn't be handed to the Bot. */
export const TASK_NOT_STARTED =
  'You could not get to your work just now, so this was not started. Tell them so, and offer to try again.';

/** A tool as the speech model is told of it. */
export const toolDescriptor = rpcObject({
  type: text,
  name: text,
  description: text,
  parameters: rpcRecord(anyValue),
});
export type ToolDescriptor = Checked<typeof toolDescriptor>;

const textField = (description: string) => ({ type: 'string', description });
const toolOf = (
  name: string,
  description: string,
  properties: Record<string, object>,
  required: readonly string[],
): ToolDescriptor => ({
  type: 'function',
  name,
  description,
  parameters: { type: 'object', properties, required, additionalProperties: false },
});

/** The tools of every call, in plain words. A call's plan may describe them in its own. */
export const callTools: readonly ToolDescriptor[] = [
  toolOf(
    VOICE_CALL_NUDGE_MAIN_TOOL,
    'Starts work on something the caller wants done. The result comes later, by itself.',
    {
      request: textField('What they want, with every condition and every "don’t" that they named.'),
      already_announced: {
        type: 'boolean',
        description: 'Whether you have already said that you are on it.',
      },
    },
    ['request'],
  ),
  toolOf(
    VOICE_CALL_SEARCH_CONVERSATIONS_TOOL,
    'Finds what the two of you have said or written before.',
    {
      query: textField('A few words that name the fact you want.'),
      scope: { type: 'string', enum: VOICE_CALL_SEARCH_SCOPES, description: 'Where to look.' },
      id: textField('The id of a hit, to read more of it.'),
      from: textField('The earliest day, as YYYY-MM-DD.'),
      to: textField('The latest day, as YYYY-MM-DD.'),
      if_missing: {
        type: 'string',
        enum: VOICE_CALL_SEARCH_MISS_FALLBACKS,
        description: 'What you will do if nothing is found.',
      },
    },
    ['query', 'if_missing'],
  ),
  toolOf(
    VOICE_CALL_TRANSFER_TOOL,
    'Puts the caller through to another Bot of theirs, once they have asked for it or agreed to it.',
    {
      to: textField('The name of that Bot.'),
      summary: textField('What that Bot has to know, in a sentence or two.'),
    },
    ['to', 'summary'],
  ),
  toolOf(VOICE_CALL_HANGUP_TOOL, 'Hangs up. Say goodbye first.', {}, []),
];
