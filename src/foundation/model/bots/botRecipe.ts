import { parseJsonOrUndefined } from '../../validate/json.ts';
import { anyValue, flag, nonBlankText, number, text } from '../../validate/namedValidators.ts';
import { type Checked, rpcArray, rpcObject, rpcOptional, rpcRecord } from '../../validate/rpcValidator.ts';

// Members that aren't named here are dropped: a routine's runs, a plugin's settings, whatever a stranger adds.

const memory = rpcObject({ content: text, createdAt: rpcOptional(number) });
const skill = rpcObject({ name: text, description: text, content: text });
const plugin = rpcObject({ pluginId: text, name: text, description: text });
const routine = rpcObject({
  name: text,
  description: text,
  body: text,
  trigger: rpcObject({ schedule: text, isEnabled: flag }),
  scheduleDescription: rpcOptional(text),
  triggerPresentation: rpcOptional(rpcObject({ version: number, trigger: rpcRecord(anyValue) })),
});

export type RecipeMemory = Checked<typeof memory>;
export type RecipeSkill = Checked<typeof skill>;
export type RecipePlugin = Checked<typeof plugin>;
export type RecipeRoutine = Checked<typeof routine>;

export const triggerOfRoutine = ({ trigger, triggerPresentation }: RecipeRoutine): Record<string, unknown> =>
  triggerPresentation?.trigger ?? { type: 'cron', schedule: trigger.schedule };

export const recipeLists = {
  memory: rpcArray(memory),
  skills: rpcArray(skill),
  routines: rpcArray(routine),
  plugins: rpcArray(plugin),
};

export const botRecipe = rpcObject({
  profile: rpcObject({
    name: nonBlankText,
    /** The Bot's instructions. */
    description: text,
    avatarShape: rpcOptional(text),
    avatarColor: rpcOptional(text),
  }),
  ...recipeLists,
});

/** All that a new Bot gets from one version of a template. */
export type BotRecipe = Checked<typeof botRecipe>;

export function decodeBotRecipe(bytes: Uint8Array): BotRecipe {
  const json = new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  const checked = botRecipe.check(parseJsonOrUndefined(json), ['recipe']);
  if (!checked.ok) throw new TypeError(`${checked.path.join('.')} must be ${checked.expected}`);
  return checked.value;
}
