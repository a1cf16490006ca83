import {
  type MentionHandles,
  splitMentionCandidates,
  splitMentionRuns,
} from '../../client/rich-text/mentionRuns.ts';
import { NodeMentionChip, TextMentionChip } from './mentionChips.tsx';
import { leadingPunctuationOf } from './leadingPunctuation.ts';
import { PunctuationChip } from './PunctuationChip.tsx';

/**
 * A plain text with its mentions as chips: those of the matcher's members or, without a matcher, of the user's Bots.
 */
export function MentionedText({ text, matcher }: { text: string; matcher: MentionHandles | null }) {
  const runs = matcher ? splitMentionRuns(text, matcher) : splitMentionCandidates(text);
  return runs.map((run, index) => {
    if (run.kind === 'text')
      return index === 0 ? run.value : run.value.slice(leadingPunctuationOf(run.value).length);
    const next = runs[index + 1];
    const punctuation = next?.kind === 'text' ? leadingPunctuationOf(next.value) : '';
    if (run.kind === 'candidate')
      return <TextMentionChip key={index} words={run.words} punctuation={punctuation} />;
    const chip = <NodeMentionChip id={run.id} label={run.label} isRoomScoped />;
    return <PunctuationChip key={index} chip={chip} punctuation={punctuation} />;
  });
}
