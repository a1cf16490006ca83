import { randomUUID } from 'node:crypto';
import { type BotRecipe, botRecipe, triggerOfRoutine } from '../../foundation/model/bots/botRecipe.ts';
import { routineFromAutomation } from '../../foundation/model/bots/routineRecord.ts';
import { teamMemoriesOf } from '../bot-contents/memories.ts';
import { pluginsOf } from '../bot-contents/pluginMethods.ts';
import { addSkill, botSkillsOf, isNamed } from '../bot-contents/skills.ts';
import type { Turn } from '../scripted-bot/turn.ts';
import { routinesOf } from '../tasks/routines.ts';
import { Refused } from '../world/refused.ts';

/** What the speaking Bot would pass on. The check drops everything that a recipe doesn't name, such as runs. */
export function recipeOfSpeaker(turn: Turn, profile: BotRecipe['profile']): BotRecipe {
  const { account, speaker } = turn;
  const content = {
    routines: routinesOf(account, speaker.id, turn).list().map(routineFromAutomation),
    memory: teamMemoriesOf(account, speaker.id).map(({ text }) => ({ content: text })),
    skills: botSkillsOf(account, speaker.id).map((skill) => ({ ...skill, content: skill.body })),
    plugins: pluginsOf(account, speaker.id).map((plugin) => ({
      ...plugin,
      pluginId: plugin.id,
      name: plugin.displayName,
    })),
  };
  const checked = botRecipe.check({ profile, ...content }, []);
  if (!checked.ok) throw new Refused('invalid', `${checked.path.join('.')} must be ${checked.expected}.`);
  return checked.value;
}

/** Leaves out plugins, since the user has to connect them. */
export function adoptContent(
  turn: Turn,
  { routines, memory, skills }: Omit<BotRecipe, 'profile' | 'plugins'>,
): void {
  const { account, speaker } = turn;
  for (const routine of routines) {
    const paused = {
      name: routine.name,
      prompt: routine.body,
      trigger: triggerOfRoutine(routine),
      isEnabled: false,
    };
    routinesOf(account, speaker.id, turn).add({ ...paused, id: randomUUID() });
  }
  for (const { content } of memory)
    teamMemoriesOf(account, speaker.id).push({
      factId: randomUUID(),
      text: content,
      learnedAtMs: Math.floor(turn.now()),
    });
  const own = botSkillsOf(account, speaker.id);
  for (const { name, description, content } of skills)
    if (!own.some(isNamed(name))) addSkill(own, { name, description, body: content }, 'bot');
}
