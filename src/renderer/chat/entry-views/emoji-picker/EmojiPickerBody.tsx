import { type KeyboardEvent, type Ref, useEffect, useId, useMemo, useState } from 'react';
import { useClient } from '../../../client/useClient.tsx';
import { captureError } from '../../../platform/errorReports.ts';
import { directionOf } from '../../../platform/input/readingDirection.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { type EmojiEntry, type EmojiSection, searchEmojis } from './emojiCatalog.ts';
import { emojiCatalogFor } from './emojiData.ts';
import { cellRowAt, EMOJI_COLUMNS, emojiGridKeyStep, emojiGridRowsOf } from './emojiGrid.ts';
import './emojiPicker.css';
import { EmojiSectionGrid, type EmojiSelection, emojiCellId } from './EmojiSectionGrid.tsx';
import { text } from './messages.ts';
import { EmojiPickerFooter, EmojiPickerNotice, EmojiSearchField } from './pickerParts.tsx';
import { isComposingKey } from '../../../platform/input/composingKey.ts';

export interface EmojiPickerBodyProps {
  /** The picker notes the emoji as recently used. The caller closes the picker. */
  onPick(entry: EmojiEntry): void;
  /** Shown as chosen already, such as the user's own reactions. */
  markedNatives?: ReadonlySet<string> | undefined;
}

function useEmojiCatalog(locale: string) {
  const source = emojiCatalogFor(locale);
  const [hasFailed, setHasFailed] = useState(false);
  useEffect(() => {
    source.preload().catch((error: unknown) => {
      captureError(error, { area: 'emoji-data', level: 'warning' });
      setHasFailed(true);
    });
  }, [source]);
  return { catalog: useStore(source.loaded), hasFailed };
}

const firstCell = { index: 0, by: 'keys' } as const;

export function EmojiPickerBody(props: EmojiPickerBodyProps & { searchRef: Ref<HTMLInputElement> }) {
  const { say, locale } = useTexts();
  const { uiState } = useClient();
  const { catalog, hasFailed } = useEmojiCatalog(locale);
  const pinnedIds = useStore(uiState.pinnedEmojiIds);
  // Read once at the opening, so that neither a pick nor a pin moves the cells under the pointer.
  const [recentIds] = useState(() => uiState.emojiRecents.get());
  const [shownPins] = useState(pinnedIds);
  const [query, setQuery] = useState('');
  const [active, setActive] = useState<Pick<EmojiSelection, 'index' | 'by'>>(firstCell);
  const listId = useId();

  const grid = useMemo(() => {
    if (!catalog) return emojiGridRowsOf([], EMOJI_COLUMNS);
    const named = (ids: readonly string[]) => ids.flatMap((id) => catalog.byName.get(id) ?? []);
    const ranking = [...shownPins, ...recentIds];
    const sections: EmojiSection[] = query.trim()
      ? [
          {
            id: 'results',
            label: say(text.results),
            emojis: searchEmojis(catalog, query, undefined, ranking),
          },
        ]
      : [
          { id: 'pinned', label: say(text.pinned), emojis: named(shownPins) },
          { id: 'recent', label: say(text.recent), emojis: named(recentIds).slice(0, 2 * EMOJI_COLUMNS) },
          ...catalog.categories,
        ];
    return emojiGridRowsOf(sections, EMOJI_COLUMNS);
  }, [catalog, query, shownPins, recentIds, say]);
  const activeRow = cellRowAt(grid, active.index);
  const entry = activeRow?.entries[active.index - activeRow.firstIndex];

  const pick = (picked: EmojiEntry) => {
    uiState.noteEmoji(picked.id);
    props.onPick(picked);
  };
  const togglePin = ({ id }: EmojiEntry) => uiState.setEmojiPinned(id, !pinnedIds.includes(id));

  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    const { key, shiftKey, currentTarget: input } = event;
    if (isComposingKey(event.nativeEvent)) return;
    // On the first cell, the keys that lead backwards move the caret in the typed text.
    const movesCaret =
      query !== '' &&
      active.index === 0 &&
      key !== 'ArrowDown' &&
      (key !== 'ArrowRight' || input.selectionStart !== query.length);
    const index =
      movesCaret || shiftKey ? null : emojiGridKeyStep(grid, active.index, key, directionOf(input));
    if (index !== null) setActive({ index, by: 'keys' });
    else if (entry && key === 'Enter') pick(entry);
    else if (entry && (key === 'ContextMenu' || (key === 'F10' && shiftKey))) togglePin(entry);
    else return;
    event.preventDefault();
  };

  return (
    <div className="tamb-emoji-picker">
      <EmojiSearchField>
        <input
          ref={props.searchRef}
          role="combobox"
          aria-label={say(text.search)}
          aria-expanded={grid.cellCount > 0}
          aria-controls={grid.cellCount > 0 ? listId : undefined}
          aria-activedescendant={entry && emojiCellId(listId, active.index)}
          placeholder={say(text.search)}
          spellCheck={false}
          value={query}
          onChange={({ target }) => {
            setQuery(target.value);
            setActive(firstCell);
          }}
          onKeyDown={onKeyDown}
        />
      </EmojiSearchField>
      {grid.cellCount > 0 ? (
        <EmojiSectionGrid
          key={query}
          grid={grid}
          markedNatives={props.markedNatives}
          onPick={pick}
          pinning={{ toggle: togglePin }}
          selection={{
            ...active,
            listId,
            onHover: (index) => index !== active.index && setActive({ index, by: 'pointer' }),
          }}
        />
      ) : (
        <EmojiPickerNotice>
          {say(catalog ? text.noResults : hasFailed ? text.failed : text.loading)}
        </EmojiPickerNotice>
      )}
      <EmojiPickerFooter entry={entry} isPinned={entry !== undefined && pinnedIds.includes(entry.id)} />
    </div>
  );
}
