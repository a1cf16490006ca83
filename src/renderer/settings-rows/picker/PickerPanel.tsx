import { useLayoutEffect, useMemo, useState } from 'react';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { useListWindow } from '../../platform/useListWindow.ts';
import { text } from '../messages.ts';
import { moveOptionFocus } from './moveOptionFocus.ts';
import { filterEntries, type PickerEntry } from './pickerEntries.ts';
import type { SearchablePickerProps } from './SearchablePicker.tsx';
import { isComposingKey } from '../../platform/input/composingKey.ts';

const ROW_PX = 30;

/** What an open picker shows: the search field, and the entries that match. */
export function PickerPanel<Value extends string>(props: SearchablePickerProps<Value> & { onClose(): void }) {
  const { label, value, entries, searchPlaceholder, closeLabel, renderMeta, windowRows, onClose } = props;
  const say = useTranslate();
  const [query, setQuery] = useState('');
  const [list, setList] = useState<HTMLElement | null>(null);
  const matches = useMemo(() => filterEntries(entries, query), [entries, query]);
  const inSight = useListWindow({
    scrollEl: list,
    rowCount: matches.length,
    rowPitchPx: ROW_PX,
    leadingOffsetPx: 0,
  });
  const { start, end } = windowRows ? inSight : { start: 0, end: matches.length };

  const chosenAt = matches.findIndex((entry) => entry.value === value);
  useLayoutEffect(() => {
    list?.scrollTo({ top: query === '' ? (chosenAt + 0.5) * ROW_PX - list.clientHeight / 2 : 0 });
  }, [list, query, chosenAt]);
  // Tab enters the list at one row, which has to be among those that are drawn.
  const tabStopAt = query === '' && chosenAt >= start && chosenAt < end ? chosenAt : start;

  const choose = (entry: PickerEntry<Value> | undefined) => {
    if (!entry) return;
    onClose();
    props.onValueChange(entry.value);
  };
  return (
    <div className="tamb-picker" data-windowed={windowRows || undefined}>
      <div className="tamb-picker__search">
        <Icon name="search" />
        <input
          type="text"
          placeholder={searchPlaceholder}
          aria-label={searchPlaceholder}
          spellCheck={false}
          value={query}
          onChange={({ target }) => setQuery(target.value)}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || isComposingKey(event.nativeEvent) || query.trim() === '') return;
            event.preventDefault();
            choose(matches[0]);
          }}
        />
        {closeLabel && (
          <IconButton size="sm" variant="ghost" icon="x" aria-label={closeLabel} onClick={onClose} />
        )}
      </div>
      <div
        ref={setList}
        className="tamb-picker__list"
        role="listbox"
        aria-label={label}
        tabIndex={-1}
        hidden={matches.length === 0}
        // Keeps the focus in the field while the scrollbar is dragged.
        onMouseDown={(event) => event.preventDefault()}
        onKeyDown={moveOptionFocus}
      >
        <div role="none" style={{ paddingBlock: `${start * ROW_PX}px ${(matches.length - end) * ROW_PX}px` }}>
          {matches.slice(start, end).map((entry, offset) => (
            <button
              key={entry.value}
              type="button"
              role="option"
              aria-selected={entry.value === value}
              aria-posinset={start + offset + 1}
              aria-setsize={matches.length}
              tabIndex={start + offset === tabStopAt ? 0 : -1}
              style={{ height: ROW_PX }}
              onClick={() => choose(entry)}
            >
              <Icon name="check" />
              <bdi>{entry.label}</bdi>
              <small>
                <bdi>{renderMeta ? renderMeta(entry) : entry.meta}</bdi>
              </small>
            </button>
          ))}
        </div>
      </div>
      {matches.length === 0 && (
        <p role="status" className="tamb-picker__empty">
          {say(text.noResults)}
        </p>
      )}
    </div>
  );
}
