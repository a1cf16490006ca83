import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { BotTemplate } from '../../../../foundation/model/bots/botTemplate.ts';
import { text } from './messages.ts';
import { sectionsOf } from './panes.ts';

/** What the Bots made from a template know from the start. */
export function contextOf({ instructions, memory = [], skills = [] }: BotTemplate, { say }: Texts): string[] {
  return [
    ...(instructions ? [say(text.instructions)] : []),
    ...(memory.length > 0 ? [say(text.memoryCount, { count: memory.length })] : []),
    ...(skills.length > 0 ? [say(text.skillCount, { count: skills.length })] : []),
  ];
}

/** Everything that a template's users get to read. */
export const contentsOf = (template: BotTemplate, texts: Texts): string[] =>
  sectionsOf(template).flatMap((kind) =>
    kind === 'context' ? contextOf(template, texts) : [texts.say(text[kind])],
  );
