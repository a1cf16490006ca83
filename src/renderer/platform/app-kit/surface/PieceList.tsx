import { type ReactNode, useState } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import type { IconLike } from '../../ui-kit/icon/ControlIcon.tsx';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { text } from '../messages.ts';
import { KitTile } from '../rows/KitTile.tsx';
import './PieceList.css';

export interface ResourceRow {
  key: string;
  title: string;
  lead?: ReactNode;
  meta?: string;
}

const PAGE_SIZE = 5;

/** Rows as a stack of pieces, a page at a time. Each piece takes its corners from its place in the stack. */
export function PieceList({ icon, rows }: { icon: IconLike; rows: readonly ResourceRow[] }) {
  const say = useTranslate();
  const [count, setCount] = useState(PAGE_SIZE);
  return (
    <ul className="tamb-pieces">
      {rows.slice(0, count).map(({ key, ...row }) => (
        <Piece key={key} icon={icon} {...row} />
      ))}
      {rows.length > count && (
        <li>
          <Button variant="ghost" onClick={() => setCount(count + PAGE_SIZE)}>
            {say(text.showMore)}
          </Button>
        </li>
      )}
    </ul>
  );
}

export const EmptyPieceList = (piece: { icon: IconLike; title: string }) => (
  <ul className="tamb-pieces">
    <Piece {...piece} />
  </ul>
);

const Piece = ({ icon, lead, title, meta }: Omit<ResourceRow, 'key'> & { icon: IconLike }) => (
  <li>
    <KitTile icon={icon} />
    {lead}
    <bdi>{title}</bdi>
    {meta && <small>{meta}</small>}
  </li>
);
