import { useTranslate } from '../../messages/useTranslate.ts';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import type { EntrypointErrorViewProps } from '../catalog/entrypoint.ts';
import { text } from './messages.ts';
import './surfaces.css';

export const failureMessageOf = (failed: EntrypointErrorViewProps['failed']) =>
  failed === 'layout' ? text.layoutFailed : text.viewFailed;

export function EntrypointErrorView({ failed, retry }: EntrypointErrorViewProps) {
  const say = useTranslate();
  return (
    <div role="alert" className="tamb-view-failure">
      <p>{say(failureMessageOf(failed))}</p>
      <Button onClick={retry}>{say(text.retry)}</Button>
    </div>
  );
}
