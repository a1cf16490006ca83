import { type ReactNode, useId, useRef, useState } from 'react';
import { parseMcpConfig } from '../../../foundation/mcp/mcpConfig.ts';
import { useSingleFlightSave } from '../../client/actions/useSingleFlightSave.ts';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SegmentedControl } from '../../platform/ui-kit/choices/SegmentedControl.tsx';
import './customServer.css';
import type { CustomServer } from './customServer.ts';
import { FormActions, type FormChrome } from './FormActions.tsx';
import { text } from './messages.ts';
import { ServerFieldsView } from './ServerFieldsView.tsx';
import { useServerForm } from './useServerForm.ts';

interface FormFrame {
  chrome?: FormChrome;
  /** Names the form, so that what was typed outlives it. */
  place: string;
  existingServerNames: readonly string[];
  /** Where the buttons go. There are none until it is mounted. */
  pinnedActionsHost: HTMLElement | null;
  footnote?: ReactNode;
  /** Closes the form without saving. */
  onDone(): void;
}

export type CustomConnectorFormProps = FormFrame &
  (
    | { kind: 'create'; addServer(server: CustomServer): Promise<unknown>; onCreated(name: string): void }
    | {
        kind: 'edit';
        /** With its configuration as it is stored. */
        plugin: { name: string; mcpConfigJson?: string };
        /** How the last save failed. */
        failure: ReactNode;
        isPending: boolean;
        updateServer(name: string, config: CustomServer['config']): Promise<unknown>;
      }
  );

/** Describes one server, in fields or as JSON. What was typed stays until it is saved. */
export function CustomConnectorForm(props: CustomConnectorFormProps) {
  const { chrome = 'legacy', place, existingServerNames, pinnedActionsHost, footnote, onDone } = props;
  const say = useTranslate();
  const id = useId();
  const element = useRef<HTMLFormElement>(null);
  const saving = useSingleFlightSave();
  const [stored] = useState(() => (props.kind === 'edit' ? storedServerOf(props.plugin) : undefined));
  const form = useServerForm({
    place,
    existingServerNames: existingServerNames.filter((name) => name !== stored?.name),
    stored,
  });
  const isSaving = saving.isSaving || (props.kind === 'edit' && props.isPending);
  const failure = saving.error ?? (props.kind === 'edit' && props.failure);

  async function submit() {
    // The last failure says nothing about what was typed since.
    saving.clearError();
    const server = form.read();
    if (!server) return;
    const isEdit = props.kind === 'edit';
    const save = () => (isEdit ? props.updateServer(server.name, server.config) : props.addServer(server));
    if (!(await saving.run(save, say(isEdit ? text.saveFailed : text.addFailed)))) return;
    form.forget();
    // If the user has left the form meanwhile, they stay where they are.
    if (!isEdit && element.current) props.onCreated(server.name);
  }
  const jsonProblem = form.problem?.field === 'json' ? form.problem.text : undefined;
  return (
    <form
      ref={element}
      id={id}
      className="tamb-custom-server"
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        if (form.canSave) void submit();
      }}
    >
      <SegmentedControl
        aria-label={say(text.editor)}
        size="lg"
        fullWidth
        value={form.view}
        disabled={isSaving}
        onValueChange={(view, details) => {
          // The view doesn't change when the JSON can't be read.
          if (!form.show(view === 'json' ? 'json' : 'fields')) details.cancel();
        }}
      >
        <SegmentedControl.Item value="fields">{say(text.form)}</SegmentedControl.Item>
        <SegmentedControl.Item value="json">{say(text.json)}</SegmentedControl.Item>
      </SegmentedControl>
      {form.view === 'fields' ? (
        <ServerFieldsView
          fields={form.fields}
          problem={form.problem}
          readOnly={isSaving}
          onEdit={form.edit}
        />
      ) : (
        <div className="tamb-kit-field">
          <textarea
            className="tamb-kit-input tamb-custom-server__json"
            aria-label={say(text.jsonLabel)}
            aria-invalid={jsonProblem ? true : undefined}
            aria-describedby={jsonProblem && `${id}-problem`}
            dir="ltr"
            rows={14}
            spellCheck={false}
            autoComplete="off"
            autoFocus
            readOnly={isSaving}
            value={form.json}
            onChange={({ target }) => form.editJson(target.value)}
          />
          {jsonProblem && (
            <KitText id={`${id}-problem`} role="alert" level="label" color="red">
              {jsonProblem}
            </KitText>
          )}
        </div>
      )}
      {failure && <KitNotice role="alert" sentiment="danger" title={failure} />}
      <FormActions
        {...{ chrome, footnote, isSaving }}
        host={pinnedActionsHost}
        formId={id}
        canSave={form.canSave}
        onCancel={() => {
          form.forget();
          onDone();
        }}
      />
    </form>
  );
}

function storedServerOf({ name, mcpConfigJson = '' }: { name: string; mcpConfigJson?: string }) {
  const [config] = Object.values(parseMcpConfig(mcpConfigJson)?.mcpServers ?? {});
  return config && { name, config };
}
