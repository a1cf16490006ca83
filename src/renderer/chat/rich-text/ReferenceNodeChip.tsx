import { isOneOf } from '../../../foundation/validate/records.ts';
import { type ReferenceType, TODO_STATUSES } from '../../client/rich-text/referenceNodes.ts';
import type { RichTextAttrs } from '../../client/rich-text/richTextDoc.ts';
import { NodeMentionChip } from '../chips/mentionChips.tsx';
import { CanvasSelectionChip, QuoteChip, SkillReferenceChip } from '../chips/promptChips.tsx';
import { PrReferenceChip } from '../chips/pullRequestChips.tsx';
import { ReviewItemChip, TodoChip } from '../chips/todoChips.tsx';

export interface ReferenceNodeChipProps {
  type: ReferenceType;
  attrs: RichTextAttrs;
  isSelected?: boolean;
  /** Whether a mention opens its Bot; in an editor it doesn't. */
  isInteractive?: boolean;
}

/** The chip of a reference node. One that lacks what it needs is an empty span, and keeps its place. */
export const ReferenceNodeChip = (props: ReferenceNodeChipProps) => chipOf(props) || <span />;

function chipOf({ type, attrs, isSelected, isInteractive }: ReferenceNodeChipProps) {
  const { id, label, status, prNumber, quote } = attrs;
  switch (type) {
    case 'mention':
      return <NodeMentionChip id={id} label={label ?? id ?? ''} {...{ isSelected, isInteractive }} />;
    case 'workflowReference':
      return (
        id && (
          <SkillReferenceChip
            id={id}
            label={label || id}
            iconId={attrs.iconId}
            iconUrl={attrs.iconUrl}
            isSelected={isSelected}
          />
        )
      );
    case 'prReference':
      return (
        prNumber && (
          <PrReferenceChip prNumber={prNumber} title={attrs.title} url={attrs.url} isSelected={isSelected} />
        )
      );
    case 'reviewItemReference':
      return label && <ReviewItemChip label={label} isSelected={isSelected} />;
    case 'todoReference':
      return (
        label && (
          <TodoChip
            label={label}
            status={isOneOf(TODO_STATUSES, status) ? status : null}
            isSelected={isSelected}
          />
        )
      );
    case 'quoteReference':
      return quote && <QuoteChip quote={quote} isSelected={isSelected} />;
    case 'canvasSelection':
      return label && <CanvasSelectionChip {...attrs} label={label} isSelected={isSelected} />;
    // The canvas is shown with the message, not in its text.
    case 'canvasReference':
      return null;
  }
}
