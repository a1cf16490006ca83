import type { ReactNode } from 'react';
import { KitText } from '../text/KitText.tsx';
import './RowFace.css';

export interface RowFaceProps {
  leading?: ReactNode;
  title: ReactNode;
  titleId?: string | undefined;
  /** The second line. */
  detail?: ReactNode;
  trailing?: ReactNode;
  /** Of words that others wrote, whose language isn't known. */
  dir?: 'auto' | 'ltr' | 'rtl' | undefined;
}

/** What all rows show, in the same places. */
export const RowFace = ({ leading, title, titleId, detail, trailing, dir }: RowFaceProps) => (
  <>
    {leading}
    <span className="tamb-row-face">
      <KitText id={titleId} weight="medium" truncate dir={dir}>
        {title}
      </KitText>
      {detail && (
        <KitText level="label" truncate dir={dir} className="tamb-row-face__detail">
          {detail}
        </KitText>
      )}
    </span>
    {trailing && <span className="tamb-row-face__trailing">{trailing}</span>}
  </>
);
