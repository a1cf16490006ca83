import { attemptSync } from '../../attemptSync.ts';
import { isOneOf, isUnknownRecord } from '../../validate/records.ts';

// LATER(templates): the approval to publish one shows this draft.

/** What a Bot asks approval for when it wants to publish a template. */
export interface BotTemplateDraft {
  name: string;
  avatarShape: string;
  avatarColor: string;
  body: string;
  visibility?: 'public' | 'team';
}

/** Reads the command of an approval request, which a Bot wrote. */
export function parseBotTemplateRecord(command: string | undefined): BotTemplateDraft | null {
  if (command === undefined) return null;
  const parsed = attemptSync((): unknown => JSON.parse(command));
  if (!parsed.ok || !isUnknownRecord(parsed.value)) return null;

  const { name, avatar_shape: avatarShape, avatar_color: avatarColor, body, visibility } = parsed.value;
  if (!isFilled(name) || !isFilled(avatarShape) || !isFilled(avatarColor) || !isFilled(body)) return null;
  const draft = { name, avatarShape, avatarColor, body };
  return isOneOf(['public', 'team'], visibility) ? { ...draft, visibility } : draft;
}

const isFilled = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';
