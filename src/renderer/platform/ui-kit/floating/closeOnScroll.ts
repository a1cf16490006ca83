type Trigger = string | (() => Element | null);

/** A popup that stays behind while its trigger scrolls away points at nothing. The result belongs to its `ref`. */
export const closeOnScroll = (close: () => void, trigger: Trigger) => (popup: HTMLElement | null) => {
  if (!popup) return;
  const page = popup.ownerDocument;
  const findTrigger = () => (typeof trigger === 'string' ? page.getElementById(trigger) : trigger());
  const closeWithTrigger = ({ target }: Event) => {
    if (target instanceof Node && target.contains(findTrigger())) close();
  };
  const options = { capture: true, passive: true };
  page.addEventListener('scroll', closeWithTrigger, options);
  return () => page.removeEventListener('scroll', closeWithTrigger, options);
};
