export interface DragReleaseInputs {
  activeDrag: object | null;
  clearDrag(): void;
}

/** Ends a drag whose release the drag library has missed. */
export function createDragReleaseGuard() {
  let inputs: DragReleaseInputs | null = null;
  let arms = 0;
  let isPointerDown = false;

  const check = () => {
    if (inputs?.activeDrag && !isPointerDown) inputs.clearDrag();
  };
  const onPointer = ({ type }: Event) => {
    isPointerDown = type === 'pointerdown';
    check();
  };
  const types = ['pointerdown', 'pointerup', 'pointercancel'];

  return {
    arm(): () => void {
      if (++arms === 1) for (const type of types) window.addEventListener(type, onPointer);
      return () => {
        if (--arms === 0) for (const type of types) window.removeEventListener(type, onPointer);
      };
    },
    acceptInputs(next: DragReleaseInputs) {
      inputs = next;
      check();
    },
  };
}
