import { Fragment, useRef } from 'react';
import {
  KitDialog,
  KitDialogClose,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { KitKeyCap } from '../../platform/app-kit/text/KitKeyCap.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { type HelpGroup, helpGroupsOf, type HelpRow } from './helpGroups.ts';
import { text } from './messages.ts';
import type { ListedShortcut } from './shortcutActions.ts';
import './shortcutsHelp.css';

interface HelpDialogProps {
  actions: readonly ListedShortcut[];
  isMacPlatform: boolean;
  onClose(): void;
}

export function ShortcutsHelpDialog({ actions, isMacPlatform, onClose }: HelpDialogProps) {
  const texts = useTexts();
  const body = useRef<HTMLDivElement>(null);
  const groups = helpGroupsOf(actions, texts, isMacPlatform);
  const half = Math.ceil(groups.length / 2);
  return (
    <KitDialog open className="tamb-shortcuts" initialFocus={body} onClose={onClose}>
      <KitDialogHeader>
        <KitDialogTitle>{texts.say(text.keyboardShortcuts)}</KitDialogTitle>
        <KitDialogClose />
      </KitDialogHeader>
      <div ref={body} className="tamb-shortcuts__body" tabIndex={-1}>
        <Column groups={groups.slice(0, half)} />
        <Column groups={groups.slice(half)} />
      </div>
    </KitDialog>
  );
}

const Column = ({ groups }: { groups: readonly HelpGroup[] }) => (
  <div>
    {groups.map(({ title, rows }) => (
      <section key={title} aria-label={title}>
        <h3>{title}</h3>
        <ul>
          {rows.map((row) => (
            <Row key={row.id} {...row} />
          ))}
        </ul>
      </section>
    ))}
  </div>
);

function Row({ id, label, hint, chords, separator }: HelpRow) {
  const say = useTranslate();
  return (
    <li data-row={id}>
      <span>
        {label}
        {hint && <small>{hint}</small>}
      </span>
      <span className="tamb-shortcuts__keys" dir="ltr">
        {chords.map((keys, index) => (
          <Fragment key={keys.join()}>
            {index > 0 && <span>{separator === 'slash' ? '/' : say(text.or)}</span>}
            {keys.map((key) => (
              <KitKeyCap key={key} size="md">
                {key}
              </KitKeyCap>
            ))}
          </Fragment>
        ))}
      </span>
    </li>
  );
}
