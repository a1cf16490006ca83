import { useEffect, useMemo, useState } from 'react';
import { createTaskBoundaryPolicy } from '../../../../foundation/timing/taskBoundary.ts';
import { typesetterModule } from './typesetterModule.ts';
import './formula.css';

const nextTask = createTaskBoundaryPolicy({ name: 'formula-postponed' });

/** Shows its source until it is typeset, and for good when it can't be. */
export function Formula({ source, isDisplay }: { source: string; isDisplay?: boolean }) {
  const module = typesetterModule.useModule();
  const [attempt, setAttempt] = useState(0);
  const { result } = useMemo(
    () => ({ attempt, result: module?.typeset(source, isDisplay === true) }),
    [module, source, isDisplay, attempt],
  );
  useEffect(() => {
    if (result?.kind !== 'postponed') return;
    const task = nextTask.arm(() => setAttempt((count) => count + 1));
    return task.dispose;
  }, [result]);

  const attributes = {
    className: 'tamb-formula',
    dir: 'ltr',
    'data-display': isDisplay || undefined,
    'data-copy-text': isDisplay ? `\\[${source}\\]` : `\\(${source}\\)`,
  };
  if (result?.kind === 'typeset')
    return <span {...attributes} dangerouslySetInnerHTML={{ __html: result.html }} />;
  return (
    <span key="source" {...attributes} data-state={result?.kind === 'refused' ? 'refused' : 'waiting'}>
      {source}
    </span>
  );
}
