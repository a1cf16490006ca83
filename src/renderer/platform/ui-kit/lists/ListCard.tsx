import { type ReactNode, useEffect, useState } from 'react';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import './ListCard.css';
import { usePresence } from '../state/usePresence.ts';

export interface ListCardProps {
  id?: string;
  labelledBy?: string;
  /** "pieces" gives each item a surface of its own, which comes and goes by itself. */
  layout?: 'card' | 'pieces';
  style?: RootStyle;
  /** List items. */
  children: ReactNode;
}

export function ListCard({ id, labelledBy, layout = 'card', style, children }: ListCardProps) {
  const list = {
    ...composeStyle({ rootClass: 'ui-list-card', styles: style }),
    id,
    'data-layout': layout,
    ...(labelledBy && { 'aria-labelledby': labelledBy }),
  };
  return layout === 'card' ? <ul {...list}>{children}</ul> : <Pieces list={list}>{children}</Pieces>;
}

function Pieces({ list, children }: { list: object; children: ReactNode }) {
  const [element, setElement] = useState<HTMLElement | null>(null);
  const pieces = usePresence(children, element);
  // What is there from the start doesn't move in.
  useEffect(() => element?.setAttribute('data-settled', ''), [element]);
  return (
    <ul {...list} ref={setElement}>
      {pieces}
    </ul>
  );
}
