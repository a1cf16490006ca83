import { Fragment } from 'react';
import { Message } from '../../messages/Message.tsx';
import './Kbd.css';
import { text } from '../messages.ts';
import { type Chord, parseShortcut } from './shortcutText.ts';

export interface KbdProps {
  shortcut: string;
  size?: 'sm' | 'md';
  /** "default" is one chip, "bare" plain text, and "keys" has a chip for each key. */
  variant?: 'default' | 'bare' | 'keys';
  chipColor?: 'primary' | 'secondary' | 'tertiary';
  className?: string;
}

export function Kbd({
  shortcut,
  size = 'md',
  variant = 'default',
  chipColor = 'secondary',
  className,
}: KbdProps) {
  const chords = parseShortcut(shortcut);
  if (chords.length === 0) return null;
  return (
    <span
      className={className ? `ui-kbd ${className}` : 'ui-kbd'}
      data-size={size}
      data-variant={variant}
      data-chip-color={chipColor}
    >
      {variant === 'keys' ? chords.map(drawChord) : chords.map(textOf).join(' ')}
    </span>
  );
}

const isWord = (key: string) => key.length > 1;

/** Signs stand close together, words need a blank: "⇧⌘P", but "Ctrl F". */
const textOf = (chord: Chord) => chord.join(chord.some(isWord) ? ' ' : '');

const drawChord = (chord: Chord, index: number) => (
  <Fragment key={index}>
    {index > 0 && (
      <span className="ui-kbd__then">
        <Message id={text.andThen} />
      </span>
    )}
    <span className="ui-kbd__chord">
      {chord.map((key, place) => (
        <kbd key={place} className="ui-kbd__key" data-word={isWord(key) ? '' : undefined}>
          {key}
        </kbd>
      ))}
    </span>
  </Fragment>
);
