import type { BotRecipe } from '../../foundation/model/bots/botRecipe.ts';
import type { BotTemplate } from '../../foundation/model/bots/botTemplate.ts';

/** The active version of a published template, whole. It doesn't say which Bot it was made from. */
export interface TemplateExportPayload {
  expectedActiveVersion: number;
  instructions: string;
  view: Omit<BotTemplate, 'sourceAgentId'> & Omit<BotRecipe, 'profile'>;
}

/** What a template's link leads to. */
export type PublicBotTemplate =
  | ({ kind: 'template' } & TemplateExportPayload)
  | { kind: 'refused'; reason: 'not-found' | 'access-denied' | 'unusable' };
