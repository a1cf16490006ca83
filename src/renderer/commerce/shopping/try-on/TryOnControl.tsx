import { useLayoutEffect, useRef } from 'react';
import type { TryOnRefusal } from '../../../../contracts/coordinator/cardLookups.ts';
import type { Look } from '../../../chat/cards/shopping/tryOnLooks.ts';
import { KitOrbitSpinner } from '../../../platform/app-kit/status/KitOrbitSpinner.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { TextInput } from '../../../platform/ui-kit/fields/TextInput.tsx';
import { text } from './messages.ts';
import './tryOn.css';
import type { TryOn } from './useTryOn.ts';

const MOST_INSTRUCTION_CHARACTERS = 500;

const REFUSALS: Record<TryOnRefusal | 'not_removed', keyof typeof text> = {
  content_blocked: 'refusedBlocked',
  limit_reached: 'refusedLimit',
  rate_limited: 'refusedBusy',
  unavailable: 'refusedUnavailable',
  not_found: 'refusedUnavailable',
  no_selfie: 'refusedFailed',
  failed: 'refusedFailed',
  not_removed: 'removeFailed',
};

interface TryOnControlProps {
  tryOn: TryOn;
  /** The product's title. */
  title: string;
  shown: Look | null;
}

/** Stands on the product's picture. */
export function TryOnControl({ tryOn, title, shown }: TryOnControlProps) {
  const say = useTranslate();
  const { draft, isFull, isBusy } = tryOn;
  const isPrompting = draft !== null && shown !== null;
  const main = useFocusHeir(`${isPrompting} ${shown !== null}`);
  if (isPrompting) return <ChangePrompt key={shown.id} {...{ title, draft, tryOn, shown }} />;
  return (
    <div className="tamb-try-on">
      <Button
        ref={main}
        variant="media"
        leadingIcon="person"
        disabled={isFull}
        isPending={isBusy}
        onClick={() => tryOn.press(shown)}
      >
        {say(isFull ? text.full : shown ? text.change : text.tryOn)}
      </Button>
      {shown && (
        <IconButton
          variant="media"
          icon="trash"
          aria-label={say(text.deleteLook)}
          disabled={isBusy}
          onClick={() => tryOn.remove(shown)}
        />
      )}
      <RefusalNote tryOn={tryOn} />
    </div>
  );
}

function RefusalNote({ tryOn: { refusal, isBusy } }: Pick<TryOnControlProps, 'tryOn'>) {
  const say = useTranslate();
  if (!refusal || isBusy) return null;
  return (
    <KitText className="tamb-try-on__note" role="alert" level="label">
      {say(text[REFUSALS[refusal]])}
    </KitText>
  );
}

/** Takes the focus over from a control that has just left, and from no other. */
function useFocusHeir(controls: string) {
  const heir = useRef<HTMLButtonElement>(null);
  const drawn = useRef(controls);
  useLayoutEffect(() => {
    if (drawn.current === controls) return;
    drawn.current = controls;
    if (document.activeElement === document.body) heir.current?.focus({ preventScroll: true });
  }, [controls]);
  return heir;
}

function ChangePrompt({ tryOn, title, draft, shown }: TryOnControlProps & { draft: string; shown: Look }) {
  const say = useTranslate();
  const instruction = draft.trim();
  return (
    <form
      className="tamb-try-on tamb-try-on--prompt"
      aria-label={title}
      onSubmit={(event) => {
        event.preventDefault();
        if (instruction) tryOn.edit(instruction, shown);
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        event.preventDefault();
        tryOn.setDraft(null);
      }}
    >
      <TextInput
        autoFocus
        value={draft}
        maxLength={MOST_INSTRUCTION_CHARACTERS}
        aria-label={say(text.changePrompt)}
        placeholder={say(text.changePrompt)}
        onChange={({ currentTarget }) => tryOn.setDraft(currentTarget.value)}
      />
      <Button type="submit" variant="primary" disabled={!instruction}>
        {say(text.send)}
      </Button>
      <IconButton
        variant="media"
        icon="x"
        aria-label={say(text.closePrompt)}
        onClick={() => tryOn.setDraft(null)}
      />
      {tryOn.refusal !== 'not_removed' && <RefusalNote tryOn={tryOn} />}
    </form>
  );
}

/** Over the picture while a look is being made. */
export function TryOnProgress({ making }: { making: NonNullable<TryOn['making']> }) {
  const say = useTranslate();
  const isNew = making.fromId === null;
  return (
    <div
      role="status"
      className="tamb-try-on-progress"
      {...{ [isNew ? 'data-try-on-placeholder' : 'data-try-on-updating']: '' }}
    >
      <KitOrbitSpinner size={isNew ? 72 : 56} label={say(isNew ? text.making : text.remaking)} />
    </div>
  );
}
