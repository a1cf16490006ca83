export type LongTask = Pick<PerformanceEntry, 'startTime' | 'duration'>;

/** Gives the function that hands over the pending records and stops, or null where long tasks aren't reported. */
export type LongTaskWatcher = (onTasks: (tasks: readonly LongTask[]) => void) => (() => void) | null;

export const watchLongTasks: LongTaskWatcher = (onTasks) => {
  if (!PerformanceObserver.supportedEntryTypes.includes('longtask')) return null;
  const observer = new PerformanceObserver((list) => onTasks(list.getEntries()));
  // A tracker that is attached again still needs the tasks from before.
  observer.observe({ type: 'longtask', buffered: true });
  return () => {
    onTasks(observer.takeRecords());
    observer.disconnect();
  };
};
