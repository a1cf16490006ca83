import type { Ref } from 'react';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { Teaching } from './useTeaching.ts';

export interface TeachButtonsProps {
  teaching: Teaching;
  canStart: boolean;
  finishRef: Ref<HTMLButtonElement>;
  onStarted(): void;
  onFinished(): void;
}

export function TeachButtons({ teaching, canStart, finishRef, onStarted, onFinished }: TeachButtonsProps) {
  const { isRecording, command } = teaching;
  const say = useTranslate();
  const { ref, accepts } = usePressGuard({ about: null });
  const stepOf = (step: 'start' | 'finish' | 'discard', after?: () => void) => ({
    isPending: command.pendingArgs?.[0] === step,
    disabled: command.isPending || (step === 'start' && !canStart),
    onClick: () => void command.attempt(step).then((hasWorked) => hasWorked && after?.()),
  });
  if (!isRecording) {
    const { onClick, ...start } = stepOf('start', onStarted);
    return (
      <Button
        // Without the key, "Discard" would be the same element, and a second press would hit it.
        key="start"
        ref={ref}
        variant="ghost"
        leadingIcon="video-camera"
        {...start}
        // This button appears as soon as a Bot's request is over, whoever ended it, and pushes "Stop controlling"
        // aside.
        onClick={(event) => accepts(event) && onClick()}
      >
        {say(text.teach)}
      </Button>
    );
  }
  return (
    <>
      <Button variant="ghost" {...stepOf('discard')}>
        {say(text.discard)}
      </Button>
      <Button ref={finishRef} variant="primary" leadingIcon="stop" {...stepOf('finish', onFinished)}>
        {say(text.finish)}
      </Button>
    </>
  );
}
