import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import type { AttachedGuest, GuestEvent, GuestPartition } from '../../../contracts/bridges/guestLine.ts';
import './GuestPage.css';
import { type GuestHandle, openGuest } from './openGuest.ts';

export interface GuestPageProps {
  /** Another address makes a new guest. So does another `key`, which is the way to try again. */
  url: string;
  partition: GuestPartition;
  /** Names the frame for assistive technology. */
  title: string;
  className?: string | undefined;
  /** Whether the guest gets neither pointer nor focus. Clicks then reach what lies below. */
  isInert?: boolean;
  ref?: Ref<GuestHandle> | undefined;
  /** A new document has begun, and its bridge listens. */
  onNavigated?(url: string): void;
  onReady?(): void;
  /** Called when the page couldn't load, or the host has refused its address. */
  onLoadFailed?(): void;
  /** Called when the guest's process has died, or its account has signed out. */
  onGone?(): void;
  onNote?(channel: string, value: unknown): void;
}

/** A page that isn't ours, kept apart by the host. It fills its parent, and loads anew when moved in the document. */
export function GuestPage(props: GuestPageProps) {
  const { url, partition, title, className, isInert = false, ref } = props;
  const guest = useRef<GuestHandle>(null);
  const [frame, setFrame] = useState<AttachedGuest | null>(null);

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
        // The browser would show its own error page.
        setFrame(null);
        return props.onLoadFailed?.();
      case 'gone':
        setFrame(null);
        return props.onGone?.();
    }
  });

  useEffect(() => {
    const opened = openGuest(globalThis.tamb.guests, {
      url,
      partition,
      onAttached: setFrame,
      onRefused,
      onEvent,
    });
    guest.current = opened;
    return () => {
      opened.end();
      guest.current = null;
      setFrame(null);
    };
  }, [url, partition]);

  useImperativeHandle(
    ref,
    () => ({
      send: (channel, value) => guest.current?.send(channel, value),
      run: (script) => guest.current?.run(script) ?? Promise.reject(new Error('the guest is gone')),
    }),
    [],
  );

  return (
    frame && (
      <iframe
        key={frame.id}
        className={className ? `tamb-guest-page ${className}` : 'tamb-guest-page'}
        title={title}
        src={frame.src}
        sandbox={frame.sandbox}
        allow={frame.allow}
        inert={isInert}
      />
    )
  );
}
