import { type Ref, useEffectEvent, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import type { GuestEvent, GuestPartition } from '../../../contracts/bridges/guestLine.ts';
import './GuestPage.css';
import { createGuestFrame, type GuestFrame, type GuestKeeper, type GuestPlace } from './guestFrame.ts';
import type { GuestHandle } from './openGuest.ts';

export interface GuestPageProps {
  /** Another address makes a new guest. So does another `key`, which is the way to try again. */
  url: string;
  partition: GuestPartition;
  /** Names the frame for assistive technology. */
  title: string;
  /** Whether the guest gets neither pointer nor focus. Clicks then reach what lies below. */
  isInert?: boolean;
  /** Without one, the guest ends with this view. */
  keeper?: GuestKeeper | undefined;
  ref?: Ref<GuestHandle> | undefined;
  /** Called when a new document has begun, and its bridge listens. */
  onNavigated?(url: string): void;
  onReady?(): void;
  /** Called when the page couldn't load, or the host has refused its address. */
  onLoadFailed?(): void;
  /** Called when the guest's process has died, or its account has signed out. */
  onGone?(): void;
  onNote?(channel: string, value: unknown): void;
}

/** A page that isn't ours, kept apart by the host. It fills its parent, and loads anew when that is moved. */
export function GuestPage(props: GuestPageProps) {
  const { url, partition, title, isInert = false, keeper, ref } = props;
  const guest = useRef<GuestFrame>(null);
  const place = useRef<HTMLDivElement>(null);

  const onRefused = useEffectEvent(() => props.onLoadFailed?.());
  const onEvent = useEffectEvent((event: GuestEvent) => {
    switch (event.kind) {
      case 'navigated':
        return props.onNavigated?.(event.url);
      case 'document-ready':
        return props.onReady?.();
      case 'note':
        return props.onNote?.(event.channel, event.value);
      case 'load-failed':
        return props.onLoadFailed?.();
      case 'gone':
        return props.onGone?.();
    }
  });

  // A frame can be handed on only while it is in the document. An ordinary effect would clean up too late for that.
  useLayoutEffect(() => {
    const here: GuestPlace = {
      element: place.current!,
      onRefused: () => onRefused(),
      onEvent: (event) => onEvent(event),
    };
    const create = () => createGuestFrame({ url, partition }, here);
    const shown = keeper?.take(url, here, create) ?? create();
    guest.current = shown;
    return () => {
      guest.current = null;
      if (!keeper?.keep(shown)) shown.end();
    };
  }, [url, partition, keeper]);
  useLayoutEffect(() => {
    if (guest.current) Object.assign(guest.current.element, { title, inert: isInert });
  }, [title, isInert, url, partition, keeper]);

  useImperativeHandle(
    ref,
    () => ({
      send: (channel, value) => guest.current?.send(channel, value),
      run: (script) => guest.current?.run(script) ?? Promise.reject(new Error('the guest is gone')),
    }),
    [],
  );

  return <div ref={place} className="tamb-guest-place" />;
}
