import { Fragment } from 'react';
import { CopyTextButton } from '../../platform/app-kit/buttons/copyButtons.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './installCommandBox.css';

/** A command for the terminal, which wraps only between its words. */
export function InstallCommandBox({ command }: { command: string }) {
  const say = useTranslate();
  return (
    <div className="tamb-update-command" dir="ltr">
      <code>
        {command.split(' ').map((word, index) => (
          <Fragment key={index}>
            {index > 0 && ' '}
            <span>{word}</span>
          </Fragment>
        ))}
      </code>
      <CopyTextButton text={command} label={say(text.copyCommand)} />
    </div>
  );
}
