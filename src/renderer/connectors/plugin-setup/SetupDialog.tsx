import { type FormEvent, useEffect } from 'react';
import { useUnsavedGuard } from '../../client/notices/unsavedGuard.ts';
import { KitDialogAction, KitDialogActions } from '../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogBody,
  KitDialogClose,
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import type { SetupForm } from '../marketplace/actions/useMarketplaceActions.ts';
import { useMarketplace } from '../marketplace/marketplaceContext.ts';
import { text } from './messages.ts';
import { SetupFields, useSetupFields } from './SetupFields.tsx';
import './setupDialog.css';

/** Asks for what a plugin can't do without. */
export function SetupDialog({ form }: { form: SetupForm }) {
  const say = useTranslate();
  const { actions } = useMarketplace();
  const { entry, mode, configuredKeys } = form;
  const fields = entry.fields ?? [];
  const isBusy = actions.activities.has(entry.id);
  const setup = useSetupFields(fields, {
    configuredKeys,
    isStored: mode === 'edit',
    place: `plugin-setup:${entry.id}`,
  });
  // On a bad connection, saving can take a minute. It then goes on without the dialog, and what was typed is kept in
  // case it fails.
  const leave = () => {
    if (!isBusy) setup.forget();
    actions.closeSetup();
  };
  const { notes, close } = useUnsavedGuard(leave);
  const isUnsaved = setup.isTyped && !isBusy;
  useEffect(() => notes.noteUnsaved(isUnsaved), [notes, isUnsaved]);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    const values = setup.read();
    if (!isBusy && values) void actions.submitSetup(values, setup.forget);
  };
  const notice = actions.notice?.kind === 'error' ? actions.notice.text : null;
  return (
    <KitDialog open variant="form" size="md" onClose={close}>
      <form className="tamb-plugin-setup" onSubmit={submit} noValidate>
        <KitDialogHeader>
          <KitDialogTitle>{say(text.setUp, { name: entry.displayName })}</KitDialogTitle>
          <KitDialogDescription size="md" color="secondary">
            {say(text.setUpLead)}
          </KitDialogDescription>
          <KitDialogClose />
        </KitDialogHeader>
        <KitDialogBody>
          <SetupFields setup={setup} isDisabled={isBusy} unsupportedKeys={entry.unsupportedFieldKeys} />
          {notice && (
            <KitText as="p" color="red" role="alert">
              {notice}
            </KitText>
          )}
        </KitDialogBody>
        <KitDialogActions layout="responsive-stack">
          <KitDialogAction variant="ghost" disabled={isBusy} onClick={leave}>
            {say(text.cancel)}
          </KitDialogAction>
          <KitDialogAction
            type="submit"
            variant="primary"
            isPending={isBusy}
            pendingLabel={say(mode === 'edit' ? text.saving : text.adding)}
          >
            {say(mode === 'edit' ? text.save : text.addPlugin)}
          </KitDialogAction>
        </KitDialogActions>
      </form>
    </KitDialog>
  );
}
