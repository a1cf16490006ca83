export interface DraftAttachment {
  path: string;
  name: string;
  size?: number;
}

export interface ReplyTarget {
  replyToId?: string;
  replySessionId?: string;
  replyQuote?: string;
}

export interface ComposerDraft extends ReplyTarget {
  prompt: string;
  attachments: readonly DraftAttachment[];
  /** The editor's document as JSON. */
  richText?: string;
  isFork?: boolean;
  taskId?: string;
}

export type DraftContent = Pick<ComposerDraft, 'prompt' | 'richText' | 'attachments'>;

export const noContent: DraftContent = { prompt: '', attachments: [] };

export const hasContent = ({ prompt, attachments }: DraftContent): boolean =>
  prompt.trim() !== '' || attachments.length > 0;

/** A space that was typed, or a chosen reply target, is something to keep. */
export const isEmptyDraft = ({ prompt, attachments, replyToId }: ComposerDraft): boolean =>
  prompt === '' && attachments.length === 0 && replyToId === undefined;

export const contentOf = ({ prompt, richText, attachments }: DraftContent): DraftContent => ({
  prompt,
  attachments,
  ...(richText && { richText }),
});

export const replyTargetOf = (draft: ReplyTarget | null): ReplyTarget => ({
  ...(draft?.replyToId !== undefined && { replyToId: draft.replyToId }),
  ...(draft?.replySessionId !== undefined && { replySessionId: draft.replySessionId }),
  ...(draft?.replyQuote !== undefined && { replyQuote: draft.replyQuote }),
});

/** Only the members of a draft, and none that is absent, so that two drafts can be compared. */
export const composerDraftOf = (draft: ComposerDraft): ComposerDraft => ({
  ...contentOf(draft),
  ...replyTargetOf(draft),
  ...(draft.isFork && { isFork: true }),
  ...(draft.taskId !== undefined && { taskId: draft.taskId }),
});

/** Joins both texts and all files. Chips fall back to their text form. */
export const joinDrafts = (first: ComposerDraft, second: ComposerDraft): ComposerDraft =>
  composerDraftOf({
    ...first,
    prompt: [first.prompt, second.prompt].filter(Boolean).join('\n\n'),
    attachments: [...first.attachments, ...second.attachments],
    richText: undefined,
  });
