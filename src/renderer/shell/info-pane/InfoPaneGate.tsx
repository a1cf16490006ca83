import { type ReactNode, Suspense } from 'react';
import { ReadStatus } from '../../client/reads/ReadStatus.tsx';

const placeholder = (
  <div className="tamb-info-pane__placeholder">
    <ReadStatus read="bot-details" size="panel" state="loading" reservesRetry={false} />
  </div>
);

/** While pending, the content stays mounted under the placeholder, and takes no input. */
export function InfoPaneGate(props: { isGated: boolean; isPending: boolean; children: ReactNode }) {
  const { isGated, isPending, children } = props;
  if (!isGated) return children;
  return (
    <Suspense fallback={placeholder}>
      <div
        className="tamb-info-pane__body"
        inert={isPending}
        style={isPending ? { visibility: 'hidden' } : undefined}
      >
        {children}
      </div>
      {isPending && placeholder}
    </Suspense>
  );
}
