import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { DraftTextField, HiddenCharacters } from './DraftTextField.tsx';
import { text } from './messages.ts';
import type { RevisionHighlight } from './revision/useDraftRevisionHighlight.ts';

interface DraftBodyEditorProps {
  body: string;
  isEditable: boolean;
  revision: RevisionHighlight | null;
  autoFocus?: boolean;
  onEdit(body: string): void;
}

export function DraftBodyEditor({ body, isEditable, revision, autoFocus, onEdit }: DraftBodyEditorProps) {
  const say = useTranslate();
  const marks = revision && (
    <div
      ref={revision.attach}
      className="tamb-draft-text__marks"
      dir="auto"
      data-phase={revision.phase}
      aria-hidden
    >
      {revision.highlight.map((segment, index) =>
        segment.op === 'added' ? (
          <ins key={index}>{segment.text}</ins>
        ) : (
          segment.op === 'same' && segment.text
        ),
      )}
    </div>
  );
  return (
    <>
      <DraftTextField
        data-find-field=""
        value={body}
        aria-label={say(text.message)}
        readOnly={!isEditable}
        autoFocus={autoFocus}
        backdrop={marks}
        onEdit={(edited) => {
          revision?.end();
          onEdit(edited);
        }}
      />
      <HiddenCharacters of={body} />
    </>
  );
}
