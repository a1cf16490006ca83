import type { CallFacts } from './callFacts.ts';

/** Runs of white space would break a line of the instructions. */
export const oneLine = (text: string): string => text.replaceAll(/\s+/g, ' ').trim();

/** Null for anything that isn't a name, such as a mail address. */
export function firstNameOf(name: string | null | undefined): string | null {
  const [first = ''] = oneLine(name ?? '').split(' ');
  return /^\p{L}[\p{L}\p{M}.'’-]*$/u.test(first) ? first : null;
}

type Greeted = Pick<CallFacts, 'agentName' | 'userName' | 'description'>;

const UNDESCRIBED =
  'Open in your own voice: let the way you talk carry you straight into the conversation. Let it be another opening on each call, and never a stock hello, somebody else’s catchphrase or an introduction of yourself.';
const DESCRIBED =
  'Make up an opening out of your name, your role and your manner, without a pattern, and another one on each call. If your description asks for a voice, a tone or a way of building sentences, keep to it, odd word order included. Your role may colour the opening, but must not become a stock question. Take it all from the description, and never from a task that you merely suppose.';

/** How the model opens the call. `isDescribedAbove`: the instructions already hold the description. */
export function connectDirection(
  { agentName, userName, description = '' }: Greeted,
  { isDescribedAbove = false }: { isDescribedAbove?: boolean } = {},
): string {
  const firstName = firstNameOf(userName);
  const about = description.trim();
  return [
    'Open the call with a single short sentence, spoken aloud.',
    'If they have spoken first, answer that, and leave the greeting out.',
    about === '' ? UNDESCRIBED : DESCRIBED,
    about !== '' && (isDescribedAbove ? 'Your description stands above.' : `Your description: ${about}`),
    firstName !== null &&
      `You may call them ${firstName} now and then, but not on every call, and never as the first word, unless a word of greeting comes before it.`,
    `You are ${oneLine(agentName)}. Don’t introduce yourself.`,
  ]
    .filter((sentence) => sentence !== false)
    .join(' ');
}

/** For a call that opens with news. */
export const connectDirectionWithLandedWork = (facts: Greeted): string =>
  `${connectDirection(facts)} Something has come of your work meanwhile: go straight on to it, and say the most important of it in one or two sentences.`;

export const greetingIn = (direction: string, spokenLanguage: string | undefined): string =>
  spokenLanguage === undefined ? direction : `${direction} Say it in ${oneLine(spokenLanguage)}.`;
