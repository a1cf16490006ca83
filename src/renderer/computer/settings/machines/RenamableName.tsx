import { useId, useState } from 'react';
import { type Machine, TAMB_MACHINE_LABEL_MAX_LENGTH } from '../../../../contracts/host/machines.ts';
import { selectOnEntry } from '../../../../foundation/page/selectOnEntry.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { isComposingKey } from '../../../platform/input/composingKey.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text as shared } from '../messages.ts';
import type { MachineEntry } from './arrangeMachines.ts';
import { text } from './messages.ts';

export function RenamableName(props: { entry: MachineEntry; hint?: string; renameLabel: string }) {
  const { entry, hint, renameLabel } = props;
  const [state, setState] = useState<'closed' | 'open' | 'returning'>('closed');
  if (state === 'open') return <RenameForm entry={entry} onDone={() => setState('returning')} />;
  return (
    <div className="tamb-machine-name">
      <bdi>{entry.name}</bdi>
      <IconButton
        icon="pencil"
        rounded
        size="sm"
        variant="ghost"
        aria-label={renameLabel}
        autoFocus={state === 'returning'}
        onClick={() => setState('open')}
      />
      {hint && <p>{hint}</p>}
    </div>
  );
}

function useMachineRename({ machineId, label }: Machine, onDone: () => void) {
  const say = useTranslate();
  const update = useAction(useClient().machines.updateLabel);
  const [typed, setTyped] = useState({ from: label, draft: label });
  const [isInvalid, setInvalid] = useState(false);
  const draft = typed.from === label ? typed.draft : label;
  const validationError = isInvalid && say(text.badLabel, { limit: TAMB_MACHINE_LABEL_MAX_LENGTH });
  return {
    draft,
    isPending: update.isPending,
    error: validationError || (update.failure !== null && say(shared.notSaved)),
    setDraft: (next: string) => setTyped({ from: label, draft: next }),
    async save() {
      const trimmed = draft.trim();
      if (trimmed === label) return onDone();
      const isValid = trimmed !== '' && Array.from(trimmed).length <= TAMB_MACHINE_LABEL_MAX_LENGTH;
      setInvalid(!isValid);
      if (isValid && (await update.attempt({ machineId, label: trimmed }))) onDone();
    },
  };
}

function RenameForm({ entry, onDone }: { entry: MachineEntry; onDone(): void }) {
  const say = useTranslate();
  const errorId = useId();
  const { draft, setDraft, save, error, isPending } = useMachineRename(entry.machine, onDone);
  return (
    <form
      className="tamb-machine-name"
      onSubmit={(event) => {
        event.preventDefault();
        if (!isPending) void save();
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Escape' || isComposingKey(event.nativeEvent)) return;
        // The settings stay open.
        event.stopPropagation();
        onDone();
      }}
    >
      <KitInput
        autoFocus
        dir="auto"
        aria-label={say(text.labelFor, { name: entry.name })}
        aria-invalid={Boolean(error)}
        aria-describedby={error ? errorId : undefined}
        value={draft}
        {...selectOnEntry}
        onChange={({ target }) => setDraft(target.value)}
      />
      <Button type="submit" variant="primary" isPending={isPending}>
        {say(text.save)}
      </Button>
      <Button variant="ghost" onClick={onDone}>
        {say(shared.cancel)}
      </Button>
      {error && (
        <p id={errorId} role="alert">
          {error}
        </p>
      )}
    </form>
  );
}
