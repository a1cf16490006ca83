import { MAX_BOT_NAME_LENGTH } from '../../../../foundation/model/bots/nameLimits.ts';
import type { FormEvent } from 'react';
import { standardAvatarShapes } from '../../../../foundation/model/bots/avatarShapes.ts';
import type { BotTemplateDraft } from '../../../../foundation/model/bots/botTemplate.ts';
import { useTemplateExportPolicy } from '../../../client/templates/useBotTemplate.ts';
import { avatarColorOf, avatarShapeOf } from '../../../../foundation/model/bots/botLooks.ts';
import { KitCharacterPicker } from '../../../platform/app-kit/avatar/KitCharacterPicker.tsx';
import { KitNotice } from '../../../platform/app-kit/banner/KitNotice.tsx';
import { KitDialogAction, KitDialogActions } from '../../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogBody,
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../../platform/app-kit/dialog/KitDialog.tsx';
import { KitField } from '../../../platform/app-kit/fields/KitField.tsx';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { VisibilityChoice } from '../VisibilityChoice.tsx';
import './draftDialog.css';
import { text } from './messages.ts';

interface DraftDialogProps {
  draft: BotTemplateDraft;
  isSubmitting: boolean;
  submitFailed: boolean;
  onEdit(unfinished: BotTemplateDraft): void;
  /** The request stays open, with what has been typed. */
  onClose(): void;
  /** Called only with a name and instructions. */
  onSubmit(edited: BotTemplateDraft): void;
}

export function BotTemplateDraftDialog({
  draft,
  isSubmitting,
  submitFailed,
  onEdit,
  onClose,
  onSubmit,
}: DraftDialogProps) {
  const say = useTranslate();
  const policy = useTemplateExportPolicy();
  const character = { ...draft, id: '' };
  const value = { ...draft, avatarShape: avatarShapeOf(character), avatarColor: avatarColorOf(character) };
  const edit = (change: Partial<BotTemplateDraft>) => onEdit({ ...value, ...change });
  const [name, body] = [value.name.trim(), value.body.trim()];
  const visibility =
    policy?.reach === 'team' ? 'team' : (value.visibility ?? (policy?.hasTeam ? 'team' : 'public'));
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (name && body) onSubmit({ ...value, name, body, visibility });
  };
  return (
    <KitDialog
      open
      variant="form"
      size="md"
      isAnimated
      disablePointerDismissal
      isDismissable={!isSubmitting}
      onClose={onClose}
    >
      <form className="tamb-template-draft" onSubmit={submit}>
        <KitDialogHeader>
          <KitDialogTitle>{say(text.title)}</KitDialogTitle>
          <KitDialogDescription size="md" color="secondary">
            {say(text.description)}
          </KitDialogDescription>
        </KitDialogHeader>
        <KitDialogBody>
          {submitFailed && <KitNotice role="alert" sentiment="danger" title={say(text.saveFailed)} />}
          <KitField
            label={say(text.name)}
            requirementMarker="none"
            error={name ? undefined : say(text.nameMissing)}
          >
            {(control) => (
              <KitInput
                {...control}
                dir="auto"
                maxLength={MAX_BOT_NAME_LENGTH}
                value={value.name}
                onChange={({ target }) => edit({ name: target.value })}
              />
            )}
          </KitField>
          <KitField
            label={say(text.instructions)}
            requirementMarker="none"
            error={body ? undefined : say(text.instructionsMissing)}
          >
            {(control) => (
              <textarea
                {...control}
                className="tamb-kit-input tamb-template-draft__body"
                dir="auto"
                value={value.body}
                onChange={({ target }) => edit({ body: target.value })}
              />
            )}
          </KitField>
          <VisibilityChoice value={visibility} onChange={(chosen) => edit({ visibility: chosen })} />
          <div role="group" aria-label={say(text.look)}>
            <KitCharacterPicker
              shapes={standardAvatarShapes}
              shape={value.avatarShape}
              color={value.avatarColor}
              onShape={(avatarShape) => edit({ avatarShape })}
              onColor={(avatarColor) => edit({ avatarColor })}
            />
          </div>
        </KitDialogBody>
        <KitDialogActions>
          <KitDialogAction type="button" variant="ghost" disabled={isSubmitting} onClick={onClose}>
            {say(text.notNow)}
          </KitDialogAction>
          <KitDialogAction type="submit" variant="primary" isPending={isSubmitting} disabled={!name || !body}>
            {say(text.save)}
          </KitDialogAction>
        </KitDialogActions>
      </form>
    </KitDialog>
  );
}
