export type TaskLine = <T>(task: () => Promise<T>) => Promise<T>;

/** Runs each task after every earlier one has ended, whether well or not. */
export function createTaskLine(): TaskLine {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const result = last.then(task);
    last = result.catch(() => {});
    return result;
  };
}
