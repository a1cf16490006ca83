import { useTranslate } from '../../messages/useTranslate.ts';
import { Button } from '../../ui-kit/Button.tsx';
import type { EntrypointErrorViewProps } from '../catalog/entrypoint.ts';
import { text } from './messages.ts';
import './surfaces.css';

export function EntrypointErrorView({ failed, retry }: EntrypointErrorViewProps) {
  const say = useTranslate();
  return (
    <div role="alert" className="tamb-view-failure">
      <p>{say(failed === 'layout' ? text.layoutFailed : text.viewFailed)}</p>
      <Button onClick={retry}>{say(text.retry)}</Button>
    </div>
  );
}
