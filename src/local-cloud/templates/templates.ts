import { randomBytes } from 'node:crypto';
import type { BotRecipe } from '../../foundation/model/bots/botRecipe.ts';
import type { TemplateVisibility } from '../../foundation/model/bots/botTemplate.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';

export interface CloudTemplate {
  shareId: string;
  sourceAgentId?: string;
  description: string;
  visibility: TemplateVisibility;
  /** The first is version 1. */
  versions: BotRecipe[];
  /** What applies once the newest version is published. */
  drafted?: Pick<CloudTemplate, 'description' | 'visibility'> | undefined;
  /** None until it is published. */
  activeVersion?: number;
  createdAtMs: number;
  updatedAtMs: number;
}

export interface NewVersion extends Pick<CloudTemplate, 'description' | 'visibility'> {
  sourceAgentId: string;
  recipe: BotRecipe;
}

export const newShareId = (): string => randomBytes(16).toString('base64url').slice(0, 21);

export const noSuchTemplate = () => new Refused('not-found', 'There is no such template.');

export function recipeOf({ versions }: CloudTemplate, version: number): BotRecipe {
  const recipe = versions[version - 1];
  if (!recipe) throw noSuchTemplate();
  return recipe;
}

/** The templates that one user has made: at most one of each Bot. */
export function templatesOf(account: CloudAccount) {
  const all = account.keep<CloudTemplate[]>('templates', () => []);
  const ofBot = (agentId: string) => all.find(({ sourceAgentId }) => sourceAgentId === agentId);
  const required = (shareId: string) => {
    const template = all.find((one) => one.shareId === shareId);
    if (!template) throw noSuchTemplate();
    return template;
  };
  const change = (shareId: string, fields: Partial<CloudTemplate>, nowMs: number): CloudTemplate => {
    const template = required(shareId);
    return Object.assign(template, fields, { updatedAtMs: Math.max(nowMs, template.updatedAtMs + 1) });
  };

  return {
    all,
    ofBot,
    required,
    change,
    /** The link keeps giving the active version, with the same visibility and description. */
    addVersion({ recipe, ...facts }: NewVersion, nowMs: number): CloudTemplate {
      const known = ofBot(facts.sourceAgentId);
      if (known) {
        const { description, visibility } = facts;
        const told = known.activeVersion === undefined ? facts : { drafted: { description, visibility } };
        return change(known.shareId, { ...told, versions: [...known.versions, recipe] }, nowMs);
      }
      const made = {
        ...facts,
        shareId: newShareId(),
        versions: [recipe],
        createdAtMs: nowMs,
        updatedAtMs: nowMs,
      };
      all.push(made);
      return made;
    },
    activate(shareId: string, version: number, nowMs: number): CloudTemplate {
      const template = required(shareId);
      recipeOf(template, version);
      const due = version === template.versions.length && { ...template.drafted, drafted: undefined };
      return change(shareId, { ...due, activeVersion: version }, nowMs);
    },
    remove: (shareId: string) => void all.splice(all.indexOf(required(shareId)), 1),
  };
}

/** The message of the card that shows the newest version. */
export function shareCardOf({
  shareId,
  description,
  drafted,
  versions,
}: Pick<CloudTemplate, 'shareId' | 'description' | 'drafted' | 'versions'>) {
  const { name, avatarShape, avatarColor } = versions.at(-1)?.profile ?? {};
  return {
    type: 'bot-template-share',
    shareId,
    version: versions.length,
    name,
    description: drafted?.description ?? description,
    avatarShape,
    avatarColor,
  };
}
