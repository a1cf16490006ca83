import { createContext, type Ref, use } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';

/** The caption of a row that is shown outside its conversation. */
export interface CaptionedRow {
  caption: string;
  /** The row is one button, whose name takes in the caption. */
  isButton: boolean;
  captionRef?: Ref<HTMLElement>;
}

export const CaptionedRowContext = createContext<CaptionedRow | null>(null);

export function RowCaption({ id }: { id: string }) {
  const row = use(CaptionedRowContext);
  if (!row) return null;
  if (row.isButton)
    return (
      <span id={id} hidden>
        {row.caption}
      </span>
    );
  return (
    <KitText ref={row.captionRef} id={id} level="caption" color="tertiary">
      {row.caption}
    </KitText>
  );
}
