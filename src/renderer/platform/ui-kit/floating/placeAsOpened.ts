/**
 * Where the button of a menu or list was when the popup opened. The popup stays there, under the pointer, even while
 * the Bot writes on below the card. It still makes room for rows that come late.
 */
export function placeAsOpened(button: Element | undefined) {
  if (!button) return undefined;
  const windowSize = () => `${innerWidth} ${innerHeight}`;
  let place = button.getBoundingClientRect();
  let size = windowSize();
  return {
    getBoundingClientRect() {
      if (size !== windowSize() && button.isConnected) place = button.getBoundingClientRect();
      size = windowSize();
      return place;
    },
  };
}
