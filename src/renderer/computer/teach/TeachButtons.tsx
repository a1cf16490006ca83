import type { Ref } from 'react';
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
  const stepOf = (step: 'start' | 'finish' | 'discard', after?: () => void) => ({
    isPending: command.pendingArgs?.[0] === step,
    disabled: command.isPending || (step === 'start' && !canStart),
    onClick: () => void command.attempt(step).then((hasWorked) => hasWorked && after?.()),
  });
  if (!isRecording)
    return (
      // Without the key, "Discard" would be the same element, and take a second press.
      <Button key="start" variant="ghost" leadingIcon="video-camera" {...stepOf('start', onStarted)}>
        {say(text.teach)}
      </Button>
    );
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
