/** An expression that waits in the page, and gives the time of the frame that shows what was waited for. */
export const timeWhen = (condition: string) => `new Promise((resolve) => {
  const look = () => {
    if (!(${condition})) return false;
    requestAnimationFrame(() => setTimeout(() => resolve(Date.now())));
    return true;
  };
  if (look()) return;
  const observer = new MutationObserver(() => look() && observer.disconnect());
  observer.observe(document, { subtree: true, childList: true });
})`;
