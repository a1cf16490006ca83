import { useCallback, useId, useLayoutEffect, useRef, useState } from 'react';
import { seasonalAvatarShape } from '../../../foundation/model/bots/avatarShapes.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { KitDialog } from '../../platform/app-kit/dialog/KitDialog.tsx';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Dialog } from '../../platform/ui-kit/dialog/Dialog.tsx';
import { AgentAvatar } from '../AgentAvatar.tsx';
import type { AvatarAgent } from '../avatarClient.ts';
import { AgentCharacterPicker } from '../CharacterPicker.tsx';
import { photoSourceOf } from '../photoSource.ts';
import './avatarEditor.css';
import { CropStage } from './CropStage.tsx';
import { text } from './messages.ts';
import { restoreFocusOnClose } from './restoreFocusOnClose.ts';
import { useAvatarDraft } from './useAvatarDraft.ts';

export interface AvatarEditorProps {
  agent: AvatarAgent;
  /** The editor was saved or dismissed, and is to be unmounted. */
  onClose(): void;
}

/** Gives a Bot another look: a character, a picture from disk, or one made from a description. */
export function AvatarEditor({ agent, onClose }: AvatarEditorProps) {
  const say = useTranslate();
  const editorRef = useRef<HTMLElement>(null);
  const editor = useAvatarDraft(agent, editorRef);
  const { draft } = editor;
  const isSeasonal = useFeatureGate(seasonalAvatarShape.gate);
  const attach = useCallback((element: HTMLDivElement) => {
    editorRef.current = element;
    const restoreFocus = restoreFocusOnClose(element);
    return () => {
      editorRef.current = null;
      restoreFocus();
    };
  }, []);

  const look = useRef<HTMLDivElement>(null);
  // A picture takes less height than the characters, so a second press on “Generate” would hit “Save” instead.
  useLayoutEffect(() => {
    if (look.current) look.current.style.minHeight = `${look.current.offsetHeight}px`;
  });

  const staged = draft.kind === 'character' ? draft.character : {};
  const hasPicture =
    draft.kind === 'picture' || (draft.kind === 'unchanged' && Boolean(photoSourceOf(agent)));
  return (
    <KitDialog
      open
      ref={attach}
      className="tamb-avatar-editor"
      initialFocus="first-control"
      finalFocus={false}
      // A user who closed the editor while it was saving would hear of no failure.
      onClose={() => editor.isSaving || onClose()}
    >
      <Dialog.Header>
        <Dialog.Title>{say(text.title)}</Dialog.Title>
        <Dialog.Close iconSize={16} />
      </Dialog.Header>
      <div className="tamb-avatar-editor__body">
        <div ref={look} className="tamb-avatar-editor__look">
          {draft.kind === 'picture' ? (
            <CropStage candidate={draft.candidate} onCrop={editor.changeCrop} />
          ) : (
            <div className="tamb-avatar-editor__character">
              <AgentAvatar
                agent={{
                  ...agent,
                  ...staged,
                  ...(!hasPicture && { avatarDataUrl: null, avatarPhoto: null }),
                }}
                fillPx={96}
              />
              {!agent.isGroup && (
                <AgentCharacterPicker
                  agent={agent}
                  staged={staged}
                  character={{ commitCharacter: editor.changeCharacter }}
                  isCharacterActive={!hasPicture}
                  isSeasonal={isSeasonal}
                />
              )}
            </div>
          )}
        </div>
        <div className="tamb-avatar-editor__row">
          <Button leadingIcon="image" isPending={editor.isPicking} onClick={editor.pick}>
            {say(text.chooseImage)}
          </Button>
          <bdi className="tamb-avatar-editor__file">
            {draft.kind === 'picture' && draft.candidate.fileName}
          </bdi>
          {hasPicture && (
            <IconButton
              variant="ghost"
              icon="trash"
              aria-label={say(draft.kind === 'picture' ? text.discard : text.removePicture)}
              onClick={draft.kind === 'picture' ? editor.discard : () => editor.changeCharacter({})}
            />
          )}
        </div>
        <DescriptionForm isGenerating={editor.isGenerating} onGenerate={editor.generate} />
        {editor.error !== null && (
          <p role="alert" className="tamb-avatar-editor__error">
            {editor.error}
          </p>
        )}
      </div>
      <Dialog.Actions>
        <Button
          variant="ghost"
          disabled={editor.isSaving}
          onClick={() => {
            // Otherwise the Bot would still get the picture that is being generated.
            editor.discard();
            onClose();
          }}
        >
          {say(text.cancel)}
        </Button>
        <Button
          variant="primary"
          disabled={draft.kind === 'unchanged'}
          isPending={editor.isSaving}
          onClick={() => void editor.save().then((isSaved) => isSaved && onClose())}
        >
          {say(text.save)}
        </Button>
      </Dialog.Actions>
    </KitDialog>
  );
}

function DescriptionForm({
  isGenerating,
  onGenerate,
}: {
  isGenerating: boolean;
  onGenerate(description: string): void;
}) {
  const say = useTranslate();
  const id = useId();
  const [description, setDescription] = useState('');
  return (
    <form
      className="tamb-avatar-editor__describe"
      onSubmit={(event) => {
        event.preventDefault();
        onGenerate(description);
      }}
    >
      <label htmlFor={id}>{say(text.describe)}</label>
      <div className="tamb-avatar-editor__row">
        <KitInput
          id={id}
          value={description}
          placeholder={say(text.describeExample)}
          onChange={({ target }) => setDescription(target.value)}
        />
        <Button
          type="submit"
          leadingIcon="sparkle"
          disabled={description.trim() === ''}
          isPending={isGenerating}
        >
          {say(text.generate)}
        </Button>
      </div>
      <p role="status">{isGenerating && say(text.generating)}</p>
    </form>
  );
}
