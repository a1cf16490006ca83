import { type ReactNode, useMemo } from 'react';
import { boundaryErrorClassOf } from '../../../contracts/host/telemetry/boundaryErrorClasses.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitErrorBoundary } from '../../platform/app-kit/failure/KitErrorBoundary.tsx';
import { captureError, type ErrorContext } from '../../platform/errorReports.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { textFamilyOf, useTypeface } from '../../platform/theme/typeface.ts';
import { DiagramCard } from './DiagramCard.tsx';
import { DiagramErrorNote } from './DiagramErrorNote.tsx';
import type { Trelk } from './diagramResult.ts';
import { type Rendering, renderingOf } from './renderings.ts';

export interface DiagramViewProps {
  code: string;
  /** Shown until the diagram is drawn, and below a note if it can't be. */
  fallback: ReactNode;
  importTrelk?: () => Promise<Trelk>;
}

const engine = 'trelk';
const importEngine = () => import('./worker/trelk.ts');
const isEngineAvailable = () => typeof Worker !== 'undefined' && typeof OffscreenCanvas !== 'undefined';

const captureEngineError = (error: unknown, context: ErrorContext) =>
  captureError(error, {
    ...context,
    area: 'mermaid-diagram',
    tags: { ...context.tags, diagram_engine: engine },
  });

export const DiagramView = (props: DiagramViewProps) =>
  isEngineAvailable() ? <GuardedDiagram {...props} /> : props.fallback;

function GuardedDiagram({ code, fallback, importTrelk = importEngine }: DiagramViewProps) {
  const { reportDiagramRendered } = useClient().reports;
  const fontFamily = textFamilyOf(useTypeface());
  const rendering = useMemo(
    () =>
      renderingOf({ code, fontFamily }, importTrelk, ({ diagramType, ...result }) =>
        reportDiagramRendered(
          result.kind === 'rendered'
            ? { outcome: 'rendered', engine, diagramType }
            : { outcome: 'fallback', engine, diagramType, fallbackReason: result.reason },
        ),
      ),
    [code, fontFamily, importTrelk, reportDiagramRendered],
  );
  const reportThrown = (error: unknown) =>
    reportDiagramRendered({
      outcome: 'threw',
      engine,
      diagramType: 'other',
      errorClass: boundaryErrorClassOf(error),
    });
  return (
    <KitErrorBoundary
      boundary="trelk"
      resetKey={rendering}
      fallback={<DiagramErrorNote>{fallback}</DiagramErrorNote>}
      captureException={captureEngineError}
      onCaught={reportThrown}
    >
      <Diagram code={code} fallback={fallback} rendering={rendering} />
    </KitErrorBoundary>
  );
}

function Diagram({ code, fallback, rendering }: DiagramViewProps & { rendering: CellView<Rendering> }) {
  const state = useStore(rendering);
  switch (state.kind) {
    case 'loading':
      return fallback;
    case 'fallback':
      return <DiagramErrorNote>{fallback}</DiagramErrorNote>;
    case 'rendered':
      return <DiagramCard code={code} svg={state.svg} size={state.size} />;
    case 'threw':
      throw state.error;
  }
}
