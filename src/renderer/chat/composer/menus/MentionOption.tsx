import { useLayoutEffect, useRef } from 'react';
import type { MenuRow } from './suggestionMenu.ts';

export interface MentionOptionProps {
  id: string;
  row: MenuRow;
  index: number;
  rowCount: number;
  isActive: boolean;
  onActivate(): void;
  onSelect(): void;
}

export function MentionOption({
  id,
  row,
  index,
  rowCount,
  isActive,
  onActivate,
  onSelect,
}: MentionOptionProps) {
  const item = useRef<HTMLLIElement>(null);
  useLayoutEffect(() => {
    if (isActive) item.current?.scrollIntoView({ block: 'nearest' });
  }, [isActive]);
  return (
    <li ref={item} className="tamb-mention-option" role="presentation">
      <div
        id={id}
        className="tamb-mention-option-button"
        role="option"
        aria-posinset={index + 1}
        aria-setsize={rowCount}
        aria-selected={isActive}
        onPointerMove={isActive ? undefined : onActivate}
        onPointerDown={(event) => {
          if (event.button !== 0) return;
          event.preventDefault();
          onSelect();
        }}
        // A click without a press comes from assistive technology.
        onClick={(event) => event.detail === 0 && onSelect()}
      >
        <span className="tamb-mention-option__icon" aria-hidden>
          {row.renderIcon()}
        </span>
        <bdi className="tamb-mention-option__label">{row.label}</bdi>
        <span className="tamb-mention-option__subtitle">{row.subtitle}</span>
        {row.category && (
          <span className="tamb-mention-option__category" data-tone={row.category.tone}>
            {row.category.text}
          </span>
        )}
      </div>
    </li>
  );
}
