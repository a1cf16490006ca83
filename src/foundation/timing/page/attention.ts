/** Hears when the document is shown or hidden, and when its window gains or loses the focus. */
export function listenToAttention(onChange: () => void): () => void {
  document.addEventListener('visibilitychange', onChange);
  window.addEventListener('blur', onChange);
  window.addEventListener('focus', onChange);
  return () => {
    document.removeEventListener('visibilitychange', onChange);
    window.removeEventListener('blur', onChange);
    window.removeEventListener('focus', onChange);
  };
}
