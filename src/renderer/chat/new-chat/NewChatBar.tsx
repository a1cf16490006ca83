import { type KeyboardEvent, type RefObject, useId, useState } from 'react';
import { useTeamName } from '../../client/team/useTeams.ts';
import { useClient } from '../../client/useClient.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { MemberChip } from '../../platform/ui-kit/lists/MemberChip.tsx';
import { type BarCommand, barCommandOf, type Highlight } from './barKeys.ts';
import { text } from './messages.ts';
import { PickerFooter, PickerList } from './PickerList.tsx';
import { RecipientChip } from './RecipientChip.tsx';
import {
  isSelectable,
  type LaunchTarget,
  newChatKeyAction,
  normalizeQuery,
  type PickerResult,
  recipientKey,
  recipientOf,
} from './recipients.ts';
import type { NewChatRecipients } from './useNewChatRecipients.ts';
import { usePickerRows } from './usePickerRows.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';

export interface NewChatBarProps {
  chosen: NewChatRecipients;
  inputRef: RefObject<HTMLInputElement | null>;
  onCommit(target: LaunchTarget): void;
  onNewTeamBot(): void;
  onClose(): void;
}

/** The "To:" field with its chips, and below it the list of whom to write to. The focus never leaves the field. */
export function NewChatBar({ chosen, inputRef, onCommit, onNewTeamBot, onClose }: NewChatBarProps) {
  const say = useTranslate();
  const id = useId();
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const { recipients, isGroupMode } = chosen;
  const [query, setQuery] = useState('');
  const [isListOpen, setListOpen] = useState(true);
  const [isNested, setNested] = useState(false);
  const [moved, setMoved] = useState<Highlight | null>(null);
  const { rows, teamId, teamBots } = usePickerRows(chosen, query, isNested);
  const teamName = useTeamName(teamId);

  const selectable = rows.map(isSelectable);
  const hasFooter = teamId !== null && !isGroupMode;
  // Enter after half a name should open the matching Bot, not make one of that name, even when the match can't join.
  const best = selectable.indexOf(true, rows[0]?.kind === 'create' && rows.length > 1 ? 1 : 0);
  const holds = moved === 'footer' ? hasFooter : moved !== null && selectable[moved];
  const highlight = holds && moved !== null ? moved : best;
  const highlighted = isListOpen && highlight !== 'footer' ? rows[highlight] : undefined;

  const search = (next: string, nested = isNested) => {
    setQuery(next);
    setNested(nested);
    setMoved(null);
    setListOpen(true);
  };
  const add = (result: PickerResult | undefined) => {
    const recipient = recipientOf(result);
    if (recipient) chosen.add(recipient);
    search('');
  };
  const enter = (row: PickerResult | undefined) => {
    const action = newChatKeyAction({
      recipients,
      query,
      highlighted: row,
      isGroupMode,
      isGroupChatsEnabled: true,
    });
    if (action.kind === 'commit') onCommit(action.target);
    if (action.kind === 'add') add(action.result);
    if (action.kind === 'enter-group-mode') {
      chosen.enterGroupMode();
      search('');
    }
  };
  const pick = (index: number) => (isGroupMode ? add(rows[index]) : enter(rows[index]));
  const runFooter = () => (isNested ? onNewTeamBot() : search('', true));

  const run = (command: BarCommand) => {
    if (command.kind === 'highlight') return setMoved(command.at);
    if (command.kind === 'pick') return pick(command.index);
    const simple = {
      ignore: () => {},
      'open-list': () => setListOpen(true),
      'close-list': () => setListOpen(false),
      footer: runFooter,
      add: () => add(highlighted),
      'remove-last': () => chosen.removeAt(recipients.length - 1),
      enter: () => enter(highlighted),
      'clear-query': () => search(''),
      'leave-nested': () => search('', false),
      close: onClose,
    };
    simple[command.kind]();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (isComposingKey(event.nativeEvent)) return;
    // Once somebody is chosen, a bare Tab leads on to the message; else it would add Bots for ever.
    const leadsOn = event.key === 'Tab' && query === '' && moved === null && recipients.length > 0;
    const canAdd = !leadsOn && recipientOf(highlighted) !== null;
    const bar = {
      query,
      chipCount: recipients.length,
      isListOpen,
      isNested,
      hasFooter,
      selectable,
      highlight,
    };
    const command = barCommandOf(event, { ...bar, canAdd, isBusy: false }, { isMac });
    if (!command) return;
    event.preventDefault();
    event.stopPropagation();
    run(command);
  };
  /** A user who has typed a Bot's whole name and goes on to the message has chosen that Bot. */
  const leave = () => {
    const wanted = normalizeQuery(query);
    const named = rows.filter((row) => row.kind === 'agent' && normalizeQuery(row.agent.name) === wanted);
    if (wanted !== '' && named.length === 1 && recipientOf(named[0])) add(named[0]);
    setListOpen(false);
  };
  const removing = (remove: () => void) => () => {
    remove();
    inputRef.current?.focus();
  };

  const hint = isNested ? text.searchTeamBots : isGroupMode ? text.addMembers : text.findOrCreate;
  const hasPeople = recipients.some(({ kind }) => kind === 'human');
  return (
    <div className="tamb-new-chat-bar">
      <label htmlFor={id}>{say(text.to)}</label>
      <div className="tamb-new-chat-bar__field">
        {isNested && (
          <MemberChip onRemove={removing(() => search('', false))}>{say(text.teamBots)}</MemberChip>
        )}
        {hasPeople && teamName && (
          <MemberChip
            revealRemoveOnHover
            onRemove={removing(() => chosen.stageGroup(recipients.filter(({ kind }) => kind !== 'human')))}
          >
            {teamName}
          </MemberChip>
        )}
        {recipients.map((recipient, index) => (
          <RecipientChip
            key={recipientKey(recipient)}
            recipient={recipient}
            onRemove={removing(() => chosen.removeAt(index))}
          />
        ))}
        <input
          ref={inputRef}
          id={id}
          role="combobox"
          dir="auto"
          autoComplete="off"
          spellCheck={false}
          aria-autocomplete="list"
          aria-expanded={isListOpen}
          aria-controls={isListOpen ? `${id}-list` : undefined}
          aria-activedescendant={isListOpen && highlight !== -1 ? `${id}-list-${highlight}` : undefined}
          placeholder={recipients.length === 0 ? say(hint) : undefined}
          value={query}
          onChange={({ target }) => search(target.value)}
          onKeyDown={onKeyDown}
          onFocus={() => setListOpen(true)}
          onClick={() => setListOpen(true)}
          onBlur={() => document.hasFocus() && leave()}
        />
      </div>
      <IconButton icon="x" rounded size="lg" tabIndex={-1} aria-label={say(text.close)} onClick={onClose} />
      {isListOpen && (
        <PickerList
          id={`${id}-list`}
          {...{ rows, highlight, isMac }}
          showsQuickPicks={!isNested}
          onHighlight={setMoved}
          onPick={pick}
        >
          {hasFooter && (
            <PickerFooter
              id={`${id}-list-footer`}
              label={say(isNested ? text.newTeamBot : text.teamBots)}
              agents={isNested ? [] : teamBots}
              isHighlighted={highlight === 'footer'}
              onHighlight={() => setMoved('footer')}
              onPick={runFooter}
            />
          )}
        </PickerList>
      )}
    </div>
  );
}
