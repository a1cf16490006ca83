import { type KeyboardEvent, useEffect, useEffectEvent, useId, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { LibraryPage } from '../../../contracts/host/library.ts';
import { clamp } from '../../../foundation/clamp.ts';
import type { PaletteCommand } from '../../client/paletteCommand.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { KitDialog } from '../../platform/app-kit/dialog/KitDialog.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { Kbd } from '../../platform/ui-kit/text/Kbd.tsx';
import { isItem, isSelectable, type PaletteRow, rowKeyOf, usePaletteEntries } from './usePaletteEntries.ts';
import type { PaletteItem } from './paletteItem.ts';
import { text } from './messages.ts';
import './palette.css';
import { PaletteList, type PaletteListHandle, rowElementId } from './PaletteList.tsx';
import { useRemoteSearch } from './remoteSearch.ts';
import { paletteTabsOf, paletteTabStep, ROOT_STEP_ID, usePaletteSteps } from './paletteSteps.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';

export interface PaletteActions {
  selectAgent(agentId: string): void;
  /** Asked before a Bot's chat opens. "page": something else was opened for it, over the palette. */
  openBotPage?(agent: AgentRow): 'page' | null;
  openThread(thread: { agentId: string; taskId: string }): void;
  openRoutine(routine: { agentId: string; automationId: string }): void;
  /** Also opens the file, if one was found. */
  openEntry(found: { agentId: string; entryId: string; fileName?: string }): void;
  openLink(url: string): void;
  /** Leaving the plugin's page leads back to the query. */
  openPlugin(pluginId: string, query: string): void;
  openPage(page: LibraryPage): void;
  /** Closes what covers the chat. */
  dismissStage(): void;
}

export interface CommandPaletteProps {
  commands: readonly PaletteCommand[];
  actions: PaletteActions;
  firstQuery: string;
  onClose(): void;
}

const movements = new Map([
  ['ArrowDown', 1],
  ['ArrowUp', -1],
  ['PageDown', 8],
  ['PageUp', -8],
]);
const isModifier = ({ key }: KeyboardEvent) => key === 'Control' || key === 'Meta';

export function CommandPalette({ commands, actions, firstQuery, onClose }: CommandPaletteProps) {
  const texts = useTexts();
  const listId = useId();
  const field = useRef<HTMLInputElement>(null);
  const list = useRef<PaletteListHandle>(null);
  const [query, setQuery] = useState(firstQuery);
  const [openedWith, setOpenedWith] = useState(firstQuery);
  // By key, so that the selection stays on its row when others arrive.
  const [selectedKey, setSelectedKey] = useState<string | null>(null);
  // The window that asked for the palette has still got some of the keys.
  if (openedWith !== firstQuery) {
    setOpenedWith(firstQuery);
    setQuery(firstQuery);
    setSelectedKey(null);
  }
  const [isModifierHeld, setIsModifierHeld] = useState(false);
  const [tabId, setTabId] = useState<string | null>(null);

  const tabs = useMemo(() => paletteTabsOf(texts, commands), [texts, commands]);
  const tab = tabs.find(({ id }) => id === tabId) ?? tabs[0];
  const steps = usePaletteSteps(useMemo(() => paletteTabStep(texts, tab, commands), [texts, tab, commands]));
  const { currentStep: step, canGoBack } = steps;
  const remote = useRemoteSearch(step.id === ROOT_STEP_ID ? query : '');
  const rows = usePaletteEntries(step, query, remote);
  const selectable = rows.filter(isSelectable);
  // No other row takes the place of one that has gone, such as a Bot deleted elsewhere, or Enter would open the wrong
  // chat.
  const selected =
    selectedKey === null ? selectable[0] : selectable.find((row) => rowKeyOf(row) === selectedKey);
  const numbered = canGoBack ? [] : rows.filter(isItem).slice(0, 9);
  const noteShown = useEffectEvent(() => commands.forEach((command) => command.noteShown?.()));
  useEffect(() => noteShown(), []);

  function startOver(typed = '') {
    setQuery(typed);
    setSelectedKey(null);
    list.current?.reveal(0);
    field.current?.focus();
  }
  function goBack() {
    steps.pop();
    startOver();
  }

  function activate(row: PaletteRow) {
    if (row.kind === 'coverage') return remote.searchOlder();
    if (row.kind === 'search-failed') return remote.retry();
    if (row.kind === 'section') return;
    if (row.kind === 'command' && row.command.children) {
      steps.enter(row.command);
      return startOver();
    }
    if (row.kind === 'agent' && actions.openBotPage?.(row.agent) === 'page') return;
    // Nothing behind the palette can take the focus until it has closed, and it returns the focus a moment later.
    flushSync(onClose);
    queueMicrotask(() => {
      // A page opens above what covers the chat.
      if (row.kind !== 'page' && !(row.kind === 'command' && row.command.keepsStage)) actions.dismissStage();
      open(row, actions, query);
    });
  }

  function move(by: number) {
    const from = selected ? selectable.indexOf(selected) : by > 0 ? -1 : 0;
    const index = from + by;
    // Single steps go round the ends, and pages stop there.
    const next = selectable.at(
      Math.abs(by) === 1 ? index % selectable.length : clamp(index, 0, Math.max(0, selectable.length - 1)),
    );
    if (!next) return;
    setSelectedKey(rowKeyOf(next));
    list.current?.reveal(rows.indexOf(next));
  }

  function actionOf({ key, code, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): (() => void) | null {
    const hasModifier = ctrlKey || metaKey || altKey || shiftKey;
    if (canGoBack && (key === 'Escape' || (key === 'Backspace' && query === '' && !hasModifier)))
      return goBack;
    const by = movements.get(key);
    if (by) return () => move(by);
    const digit = (ctrlKey || metaKey) && !altKey && !shiftKey && /^(?:Digit|Numpad)([1-9])$/.exec(code)?.[1];
    const row = digit ? numbered[Number(digit) - 1] : key === 'Enter' && selected;
    if (row) return () => activate(row);
    return digit ? () => {} : null;
  }

  function onKeyDown(event: KeyboardEvent) {
    if (isModifier(event)) return setIsModifierHeld(true);
    const action = isComposingKey(event.nativeEvent) ? null : actionOf(event);
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    action();
  }

  const placeholder = step.title ?? texts.say(text.placeholder);
  return (
    <KitDialog
      open
      className="tamb-palette"
      aria-label={texts.say(text.palette)}
      initialFocus={field}
      onClose={onClose}
    >
      <div className="tamb-palette__field">
        {canGoBack ? (
          <IconButton
            data-step
            icon="arrow-left"
            variant="ghost"
            aria-label={texts.say(text.back)}
            onClick={goBack}
          />
        ) : (
          <Icon name="search" />
        )}
        <input
          ref={field}
          // The dialog moves the focus a frame later, and a quick typist's first letter comes sooner.
          autoFocus
          role="combobox"
          aria-label={placeholder}
          aria-autocomplete="list"
          aria-expanded={rows.length > 0}
          aria-controls={listId}
          aria-activedescendant={selected && rowElementId(listId, rows.indexOf(selected))}
          placeholder={placeholder}
          spellCheck={false}
          value={query}
          onChange={(event) => startOver(event.target.value)}
          onKeyDown={onKeyDown}
          onKeyUp={(event) => isModifier(event) && setIsModifierHeld(false)}
          onBlur={() => setIsModifierHeld(false)}
        />
        <Kbd shortcut="Esc" />
      </div>
      {tabs.length > 1 && (
        <div className="tamb-palette__tabs">
          {tabs.map(({ id, label }) => (
            <Button
              key={id}
              size="sm"
              variant={id === tab.id ? 'secondary' : 'ghost'}
              aria-pressed={id === tab.id}
              onClick={() => {
                setTabId(id);
                steps.reset();
                startOver(query);
              }}
            >
              {label}
            </Button>
          ))}
        </div>
      )}
      <PaletteList
        {...{ rows, query, selected }}
        ref={list}
        id={listId}
        numbered={isModifierHeld ? numbered : []}
        onSelect={(row) => setSelectedKey(rowKeyOf(row))}
        onActivate={activate}
      />
      <div className="tamb-palette__empty" role="status">
        {rows.length === 0 &&
          (remote.isSearching
            ? texts.say(text.searching)
            : (step.emptyLabel ?? texts.say(text.nothingFound)))}
        {rows.length === 0 && step.emptyHint && <small>{step.emptyHint}</small>}
      </div>
    </KitDialog>
  );
}

function open(item: PaletteItem, actions: PaletteActions, query: string): void {
  switch (item.kind) {
    case 'command':
      return item.command.run();
    case 'agent':
      return actions.selectAgent(item.agent.id);
    case 'thread':
      return actions.openThread({ agentId: item.agentId, taskId: item.task.id });
    case 'routine':
      return actions.openRoutine({ agentId: item.agentId, automationId: item.automation.id });
    case 'plugin':
      return actions.openPlugin(item.plugin.id, query);
    case 'page':
      return actions.openPage(item.page);
    case 'message':
      return actions.openEntry(item.match);
    case 'file':
      return actions.openEntry(item.file);
    case 'link':
      return actions.openLink(item.link.url);
  }
}
