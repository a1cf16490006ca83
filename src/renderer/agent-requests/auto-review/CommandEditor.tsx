import { visiblePiecesOf } from '../../chat/answers/visibleText.ts';
import { WholeText } from '../../chat/answers/WholeText.tsx';
import { placeCaretAtEnd } from '../../platform/behaviours/placeCaretAtEnd.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

interface CommandEditorProps {
  command: string;
  isDisabled: boolean;
  /** False for an edit that is only shown again, as when its row scrolls back in. */
  takesFocus: boolean;
  onChange: (command: string) => void;
}

/** A text field can't show invisible characters, so a command that has any is shown below it once more. */
export function CommandEditor({ command, isDisabled, takesFocus, onChange }: CommandEditorProps) {
  const say = useTranslate();
  const hidesSomething = visiblePiecesOf(command, 'code').some(
    ({ kind }) => kind === 'mark' || kind === 'isolated',
  );
  return (
    <>
      <textarea
        ref={placeCaretAtEnd}
        className="tamb-kit-input tamb-approval__editor"
        aria-label={say(text.command)}
        dir="ltr"
        spellCheck={false}
        autoComplete="off"
        autoFocus={takesFocus}
        value={command}
        disabled={isDisabled}
        onChange={({ target }) => onChange(target.value)}
      />
      {hidesSomething && <WholeText form="command">{command}</WholeText>}
    </>
  );
}
