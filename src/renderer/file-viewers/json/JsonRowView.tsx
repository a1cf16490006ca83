import { memo, type Ref } from 'react';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { type JsonContainerRow, type JsonLeafRow, type JsonMoreRow, type JsonRow } from './flatten.ts';
import { valueTextOf } from './rowTexts.ts';

export interface JsonRowCallbacks {
  onToggle(row: JsonContainerRow): void;
  onShowMore(row: JsonMoreRow): void;
  onFocusRow(id: string): void;
}

interface JsonRowViewProps {
  row: JsonRow;
  /** The one row that Tab reaches. */
  isFocusTarget: boolean;
  callbacks: JsonRowCallbacks;
  ref?: Ref<HTMLDivElement> | undefined;
}

const JsonRowName = ({ name }: { name: string | null }) =>
  name !== null && (
    <>
      <b>{name}</b>
      <i>: </i>
    </>
  );

function JsonValueText({ row }: { row: JsonContainerRow | JsonLeafRow }) {
  const say = useTranslate();
  const shown = valueTextOf(row, say);
  if (row.kind === 'container') return <i>{shown}</i>;
  const isWritten = typeof row.value === 'object' && row.value !== null;
  return <span data-kind={isWritten ? 'number' : typeof row.value}>{shown}</span>;
}

export const JsonRowView = memo(function JsonRowView({
  row,
  isFocusTarget,
  callbacks,
  ref,
}: JsonRowViewProps) {
  const say = useTranslate();
  const isFoldable = row.kind === 'container' && row.childCount > 0;
  const activate = () => {
    if (row.kind === 'more') callbacks.onShowMore(row);
    else if (isFoldable) callbacks.onToggle(row);
  };
  return (
    <div
      ref={ref}
      className="tamb-json-tree__row"
      role="treeitem"
      aria-level={row.depth + 1}
      aria-expanded={isFoldable ? row.isExpanded : undefined}
      tabIndex={isFocusTarget ? 0 : -1}
      data-json-row={row.id}
      data-foldable={isFoldable || undefined}
      onFocus={() => callbacks.onFocusRow(row.id)}
      onClick={(event) => {
        if (row.kind === 'more' || (event.target as Element).closest('[data-fold]')) activate();
      }}
    >
      <span className="tamb-json-tree__fold" data-fold={isFoldable || undefined} aria-hidden>
        {isFoldable && <Icon size="xs" name={row.isExpanded ? 'chevron-down' : 'chevron-right'} />}
      </span>
      <span className="tamb-json-tree__text">
        {row.kind === 'more' ? (
          <span data-kind="more">{valueTextOf(row, say)}</span>
        ) : (
          <>
            <JsonRowName name={row.name} />
            <JsonValueText row={row} />
          </>
        )}
      </span>
    </div>
  );
});
