import { parseJsonOrUndefined } from '../../validate/json.ts';
import { isOneOf, isUnknownRecord } from '../../validate/records.ts';
import type { BotRecipe } from './botRecipe.ts';

export const BOT_TEMPLATE_SHARE_ID_PATTERN = /^[\w-]{21}$/;

export const TEMPLATE_VISIBILITIES = ['public', 'team'] as const;
/** Who may open the link: anybody, or the members of the owner's team. */
export type TemplateVisibility = (typeof TEMPLATE_VISIBILITIES)[number];

/** One copy of a Bot's published snapshot. What the copy doesn't know is left out. */
export interface BotTemplate extends Partial<Omit<BotRecipe, 'profile'>> {
  shareId: string;
  name: string;
  title?: string;
  avatarShape: string;
  avatarColor: string;
  description: string;
  instructions?: string;
  shareUrl: string;
  creatorName?: string;
  /** The version that this copy describes. */
  version?: number;
  /** The version that new Bots are made from. */
  activeVersion?: number;
  active?: boolean;
  published?: boolean;
  createdAtMs?: number;
  updatedAtMs?: number;
  sourceAgentId?: string;
  visibility?: TemplateVisibility;
  /** The visibility that applies once this version is published. Only a version that waits for that has one. */
  draftVisibility?: TemplateVisibility;
}

/** Who may open the link once this version is the active one. */
export const visibilityOnceActive = (template: BotTemplate): TemplateVisibility | undefined => {
  const { version = 0, activeVersion = 0, draftVisibility, visibility } = template;
  return version > activeVersion ? (draftVisibility ?? visibility) : visibility;
};

/** What a Bot asks approval for when it wants to publish a template. */
export interface BotTemplateDraft {
  name: string;
  avatarShape: string;
  avatarColor: string;
  body: string;
  visibility?: TemplateVisibility;
}

/** Reads the command of an approval request, which a Bot wrote. */
export function parseBotTemplateRecord(command: string | undefined): BotTemplateDraft | null {
  const record = command === undefined ? undefined : parseJsonOrUndefined(command);
  if (!isUnknownRecord(record)) return null;

  const { name, avatar_shape: avatarShape, avatar_color: avatarColor, body, visibility } = record;
  if (!isFilled(name) || !isFilled(avatarShape) || !isFilled(avatarColor) || !isFilled(body)) return null;
  const draft = { name, avatarShape, avatarColor, body };
  return isOneOf(TEMPLATE_VISIBILITIES, visibility) ? { ...draft, visibility } : draft;
}

export const commandOfDraft = ({ name, avatarShape, avatarColor, body, visibility }: BotTemplateDraft) =>
  JSON.stringify({ name, avatar_shape: avatarShape, avatar_color: avatarColor, body, visibility });

const isFilled = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';
