import { type ReactNode, useRef } from 'react';
import { boundaryErrorClassOf } from '../../../../contracts/host/telemetry/boundaryErrorClasses.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitErrorBoundary } from '../../../platform/app-kit/failure/KitErrorBoundary.tsx';

/** Keeps a failure of the transcript from taking the composer and the rest of the window with it. */
export function TranscriptBoundary({ chatKey, children }: { chatKey: string; children: ReactNode }) {
  const { reports } = useClient();
  const occurrences = useRef(0);
  return (
    <KitErrorBoundary
      boundary="pane"
      resetKey={chatKey}
      onCaught={(error) => {
        occurrences.current += 1;
        reports.reportClientFailure({
          kind: 'pane_boundary',
          pane: 'transcript',
          errorClass: boundaryErrorClassOf(error),
          occurrence: occurrences.current,
        });
      }}
    >
      {children}
    </KitErrorBoundary>
  );
}
