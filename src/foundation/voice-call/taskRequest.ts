import { parseJsonOrUndefined } from '../validate/json.ts';
import { text } from '../validate/namedValidators.ts';
import { isUnknownRecord } from '../validate/records.ts';
import { type Checked, rpcOptional } from '../validate/rpcValidator.ts';
import { rpcVariants } from '../validate/rpcVariants.ts';

export type TaskRequest =
  { status: 'rejected'; error: string } | { status: 'accepted'; request: string; to?: string };

const LONGEST_REQUEST = 2000;

const BLANK_REQUEST = 'The task was not sent: request is empty. Say in it what they want done.';
const LONG_REQUEST = `The task was not sent: request exceeds ${LONGEST_REQUEST} characters. Reformulate it within the limit while preserving every constraint, especially prohibitions and approval requirements. Do not drop constraints or split the task into executable pieces. Ask the caller to clarify if it cannot fit safely.`;

const rejected = (error: string): TaskRequest => ({ status: 'rejected', error });
const trimmed = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

function parse(given: unknown, recipient?: unknown): TaskRequest {
  const [request, to] = [trimmed(given), trimmed(recipient)];
  if (request === '') return rejected(BLANK_REQUEST);
  if (request.length > LONGEST_REQUEST) return rejected(LONG_REQUEST);
  return { status: 'accepted', request, ...(to !== '' && { to }) };
}

/** A task that the speech model hands to its Bot. What is wrong with it is told to the model. */
export const VoiceCallRequest = {
  parse,
  fromToolArguments(argumentsJson: string): TaskRequest {
    const read = parseJsonOrUndefined(argumentsJson);
    return isUnknownRecord(read) ? parse(read.request, read.to) : parse(undefined);
  },
};

/** What became of a task, as the tool answers that hands it to the Bot. `spoken` is for the model to say. */
export const taskRelay = rpcVariants('relay', {
  accepted: {},
  refused: { spoken: text },
  unreachable: { spoken: text, errorClass: text, failureCode: rpcOptional(text) },
});
export type TaskRelay = Checked<typeof taskRelay>;
