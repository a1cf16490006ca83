import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { clamp } from '../../../foundation/clamp.ts';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { hotkeyText } from '../../platform/input/hotkeyText.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { type Highlight, QUICK_PICK_LIMIT } from './barKeys.ts';
import { text } from './messages.ts';
import { RecipientAvatar } from './RecipientChip.tsx';
import { isSelectable, type PickerResult } from './recipients.ts';

const ROW_PX = 40;
const SHOWN_ROWS = 9;
const SPARE_ROWS = 4;
const FOOTER_MARKS = 3;

interface PickerListProps {
  id: string;
  rows: readonly PickerResult[];
  highlight: Highlight;
  showsQuickPicks: boolean;
  isMac: boolean;
  onHighlight(index: number): void;
  onPick(index: number): void;
  /** The footer. */
  children: ReactNode;
}

/** Mounts only the rows near the viewport, since an account may have thousands of Bots. */
export function PickerList(props: PickerListProps) {
  const { id, rows, highlight, showsQuickPicks, isMac, onHighlight, onPick, children } = props;
  const say = useTranslate();
  const scroller = useRef<HTMLDivElement>(null);
  const [topRow, setTopRow] = useState(0);
  useLayoutEffect(() => {
    const list = scroller.current;
    if (list && highlight !== 'footer')
      list.scrollTop = clamp(
        list.scrollTop,
        (highlight + 1) * ROW_PX - list.clientHeight,
        highlight * ROW_PX,
      );
  }, [highlight]);

  const from = Math.max(0, Math.min(topRow, rows.length - SHOWN_ROWS) - SPARE_ROWS);
  return (
    <div
      id={id}
      role="listbox"
      aria-label={say(text.recipients)}
      className="tamb-new-chat-list"
      onMouseDown={(event) => event.preventDefault()}
    >
      <div
        ref={scroller}
        role="group"
        tabIndex={-1}
        className="tamb-new-chat-list__scroller"
        style={{ maxHeight: `min(${SHOWN_ROWS * ROW_PX}px, 50vh)` }}
        onScroll={({ currentTarget }) => setTopRow(Math.floor(currentTarget.scrollTop / ROW_PX))}
      >
        <div style={{ height: rows.length * ROW_PX, paddingTop: from * ROW_PX }}>
          {rows.slice(from, from + SHOWN_ROWS + 2 * SPARE_ROWS).map((row, offset) => {
            const index = from + offset;
            const isEnabled = isSelectable(row);
            return (
              <div
                key={row.kind === 'agent' ? row.agent.id : index}
                id={`${id}-${index}`}
                role="option"
                className="tamb-new-chat-row"
                style={{ height: ROW_PX }}
                aria-selected={index === highlight}
                aria-disabled={!isEnabled || undefined}
                aria-posinset={index + 1}
                aria-setsize={rows.length}
                onPointerMove={() => isEnabled && onHighlight(index)}
                onClick={() => isEnabled && onPick(index)}
              >
                <RowFace row={row} />
                {showsQuickPicks && isEnabled && index < QUICK_PICK_LIMIT && (
                  <kbd aria-hidden dir="ltr">
                    {hotkeyText(`mod+${index + 1}`, isMac, say)}
                  </kbd>
                )}
              </div>
            );
          })}
        </div>
      </div>
      {rows.length === 0 && <p className="tamb-new-chat-list__empty">{say(text.nobodyFound)}</p>}
      {children}
    </div>
  );
}

function Face({
  lead,
  name,
  badge,
  detail,
}: {
  lead: ReactNode;
  name: string;
  badge?: string;
  detail?: string;
}) {
  return (
    <>
      <span className="tamb-new-chat-row__lead" aria-hidden>
        {lead}
      </span>
      <bdi className="tamb-new-chat-row__name">{name}</bdi>
      {badge && <span className="tamb-new-chat-row__badge">{badge}</span>}
      <span className="tamb-new-chat-row__detail">
        <bdi>{detail}</bdi>
      </span>
    </>
  );
}

function RowFace({ row }: { row: PickerResult }) {
  const say = useTranslate();
  if (row.kind === 'agent') {
    const { agent, isUnseatable } = row;
    return (
      <Face
        lead={<AgentAvatar agent={agent} fillPx={24} />}
        name={agent.name.trim() || say(text.unnamedBot)}
        badge={agent.visibility === 'team' ? say(text.teamBadge) : undefined}
        detail={isUnseatable ? say(text.cannotJoin) : agent.description}
      />
    );
  }
  if (row.kind === 'human') {
    const lead = <RecipientAvatar recipient={{ kind: 'human', ...row.member }} sizePx={24} />;
    const detail = row.isUnseatable ? say(text.cannotJoin) : row.member.email;
    return <Face lead={lead} name={row.member.displayName} detail={detail} />;
  }
  if (row.kind === 'create-group') return <Face lead={<Icon name="people" />} name={say(text.createGroup)} />;
  const name = row.kind === 'create' ? say(text.createNamed, { name: row.name }) : say(text.createNew);
  return <Face lead={<Icon name="plus" />} name={name} />;
}

interface PickerFooterProps {
  id: string;
  label: string;
  agents: readonly AgentRow[];
  isHighlighted: boolean;
  onHighlight(): void;
  onPick(): void;
}

export function PickerFooter({ id, label, agents, isHighlighted, onHighlight, onPick }: PickerFooterProps) {
  const marks = agents.slice(0, FOOTER_MARKS).map((agent) => (
    <span
      key={agent.id}
      data-tamb-footer-mark-plate={agent.avatarDataUrl ? '' : undefined}
      data-tamb-footer-mark-ring={agent.avatarDataUrl ? undefined : ''}
    >
      <AgentAvatar agent={agent} fillPx={18} />
    </span>
  ));
  return (
    <div role="group" className="tamb-new-chat-list__footer">
      <div
        id={id}
        role="option"
        className="tamb-new-chat-row"
        style={{ height: ROW_PX }}
        aria-selected={isHighlighted}
        onPointerMove={onHighlight}
        onClick={onPick}
      >
        <Face lead={marks.length > 0 ? marks : <Icon name="people" />} name={label} />
        <Icon name="chevron-right" />
      </div>
    </div>
  );
}
