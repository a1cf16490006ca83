import { Fragment, useMemo } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './request.css';
import { type TextForm, type TextPiece, visiblePiecesOf } from './visibleText.ts';

/** From here on the start may be out of view while the buttons are in it. */
const LONG = { lines: 12, characters: 800 };

export interface WholeTextProps {
  children: string;
  /** `command` is code behind a prompt sign. */
  form?: TextForm | 'command';
  /** Within a line of other text, without a box. */
  isInline?: boolean;
}

/** What the user approves, with nothing hidden: never cut, folded or scrolled, and invisible characters by name. */
export function WholeText({ children: whole, form = 'code', isInline = false }: WholeTextProps) {
  const say = useTranslate();
  const isProse = form === 'prose';
  const pieces = useMemo(() => visiblePiecesOf(whole, isProse ? 'prose' : 'code'), [whole, isProse]);
  const marksBreaks = !isProse || isInline;
  const draw = (piece: TextPiece) => {
    switch (piece.kind) {
      case 'plain':
        return piece.text;
      case 'isolated':
        return <bdi>{piece.text}</bdi>;
      case 'line-break':
        return marksBreaks ? <span className="tamb-whole-text__break">{'\n'}</span> : '\n';
      case 'mark':
        return (
          <>
            <bdi className="tamb-whole-text__mark" title={say(text.hiddenCharacter)}>
              {piece.name}
              {piece.count > 1 && ` ×${piece.count}`}
            </bdi>
            {piece.endsLine && '\n'}
          </>
        );
    }
  };
  const size = { lines: whole.split('\n').length, characters: whole.length };
  return (
    <>
      <span
        className="tamb-whole-text"
        dir={isProse ? 'auto' : 'ltr'}
        data-form={form}
        data-inline={isInline || undefined}
      >
        {pieces.map((piece, index) => (
          <Fragment key={index}>{draw(piece)}</Fragment>
        ))}
      </span>
      {(size.lines > LONG.lines || size.characters > LONG.characters) && (
        <span className="tamb-whole-text__size">{say(text.wholeSize, size)}</span>
      )}
    </>
  );
}
