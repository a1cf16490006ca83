import { type ReactNode, useId, useState } from 'react';
import type { BotPlugin } from '../../../contracts/host/botContents.ts';
import type { TeamBotPluginsAccess } from '../../client/sharing/useTeamBotAccess.ts';
import type { CatalogEntry } from '../../connectors/catalog/catalogEntry.ts';
import { type SetupValue, setupValuesOf } from '../../connectors/plugin-setup/setupValues.ts';
import { SetupFields, useSetupFields } from '../../connectors/plugin-setup/SetupFields.tsx';
import { KitDialogAction } from '../../platform/app-kit/dialog/actions.tsx';
import { useFocusForRetry } from '../../platform/behaviours/useFocusForRetry.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SetupActions } from './dialogShell.tsx';
import { text } from './messages.ts';
import './setupSection.css';
import { WriteFailureNotice } from './WriteFailureNotice.tsx';

interface PluginValuesFormProps {
  /** Names the form, as in `useTypedForm`. */
  place: string;
  /** What saves the values, whose failures stand under the fields. */
  access: TeamBotPluginsAccess;
  /** The plugin as the marketplace lists it, if it does. */
  entry: CatalogEntry | undefined;
  /** As the Bot has it, if it does. */
  plugin?: BotPlugin;
  saveLabel?: string;
  /** Without any value, there is nothing to save. */
  needsValue?: boolean;
  save(values: Record<string, SetupValue>): Promise<unknown>;
  onSaved(): void;
  /** Without it, there is no “Cancel”. */
  onCancel?: () => void;
  /** Further buttons of the pane, before “Save”. */
  children?: ReactNode;
}

/** What a plugin of the Bot works with, such as a key. */
export function PluginValuesForm(props: PluginValuesFormProps) {
  const { place, access, entry, plugin, save, onSaved, onCancel, children } = props;
  const { isPending, writeFailed } = access;
  // What failed before the form was opened says nothing about it.
  const [earlierFailure] = useState(writeFailed);
  const say = useTranslate();
  const formId = useId();
  useFocusForRetry(isPending);
  const fields = entry?.fields ?? [];
  // A plugin names its variables whether or not they have values.
  const isStored = plugin?.hasConfiguredVariables === true;
  const setup = useSetupFields(fields, {
    place,
    configuredKeys: isStored ? plugin.variableNames : [],
    isStored,
  });
  const isEmpty =
    props.needsValue === true &&
    setup.fields.every(({ value = '' }) => typeof value === 'string' && value.trim() === '');
  async function submit() {
    const typed = setup.read();
    if (!typed || isPending || isEmpty) return;
    const isSaved = await save(setupValuesOf(fields, typed, 'as-typed')).then(
      () => true,
      () => false,
    );
    if (!isSaved) return;
    setup.forget();
    onSaved();
  }
  return (
    <>
      <form
        id={formId}
        className="tamb-setup-form"
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          void submit();
        }}
      >
        <SetupFields setup={setup} isDisabled={isPending} unsupportedKeys={entry?.unsupportedFieldKeys} />
      </form>
      <WriteFailureNotice failure={writeFailed === earlierFailure ? null : writeFailed} />
      <SetupActions>
        {children}
        {onCancel && (
          <KitDialogAction
            variant="ghost"
            disabled={isPending}
            onClick={() => {
              setup.forget();
              onCancel();
            }}
          >
            {say(text.cancel)}
          </KitDialogAction>
        )}
        <KitDialogAction
          type="submit"
          form={formId}
          variant="primary"
          disabled={fields.length === 0 || isEmpty}
          isPending={isPending}
        >
          {props.saveLabel ?? say(text.save)}
        </KitDialogAction>
      </SetupActions>
    </>
  );
}
