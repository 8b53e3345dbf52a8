import { useEffect, useRef, useState } from 'react';
import { View, type ViewStyle } from 'react-native';
import type { Stop } from '@/device/types';
import { PlainView } from '@/kit/components/plain';
import type { CarryingAreaProps, GhostOptions, GhostPort, GhostViewProps } from './carryingProps';
import type { DragEngine } from './DragEngine';
import { useNoOwnDragging } from './elements';
import { HOLD_MS, LEAST_PULL } from './holding';

interface Place extends GhostPort {
  /** Takes over the ghost's element, and lets it go by null. */
  hold: (element: HTMLElement | null) => void;
  follow: (x: number, y: number) => void;
}

function makePlace({ tilt, turnMs }: GhostOptions): Place {
  let ghost: HTMLElement | null = null;
  let grab: { x: number; y: number } | null = null;
  let translate = '';
  const move = (x: number, y: number) => {
    translate = `${x}px ${y}px`;
    if (ghost) ghost.style.translate = translate;
  };
  const turn = (from: number, to: number) => {
    const card = ghost?.firstElementChild as HTMLElement | undefined;
    if (!card) return;
    card.style.rotate = `${to}deg`;
    card.animate?.({ rotate: [`${from}deg`, `${to}deg`] }, turnMs);
  };
  return {
    grabAt(point) {
      if (grab && !point) turn(tilt, 0);
      grab = point;
    },
    moveGhost(x, y, ms) {
      if (ghost) ghost.style.transition = `translate ${ms}ms`;
      move(x, y);
    },
    follow(x, y) {
      if (grab) move(x - grab.x, y - grab.y);
    },
    hold(element) {
      ghost = element;
      if (!element) return;
      element.style.translate = translate;
      if (grab) turn(0, tilt);
      // What counts as animated the browser moves by itself. Else it would put the whole page together anew each time.
      const addsUp = 'KeyframeEffect' in globalThis && 'composite' in KeyframeEffect.prototype;
      if (addsUp) element.animate({ translate: ['0px', '0px'] }, { duration: 1000, composite: 'add' }).pause();
    },
  };
}

export function useGhostPlace(options: GhostOptions): Place {
  const [place] = useState(() => makePlace(options));
  return place;
}

/** From here on a finger scrolls. */
const MOST_WHILE_HOLDING = 15;

/** Browsers tell all that a drag needs. A library's gestures would measure the page at each move. */
function followPointers(area: HTMLElement, engine: DragEngine, place: Place): Stop {
  // The pointer looks as whatever has captured it asks. If the area did, all that is in it would get new styles.
  const hand = area.appendChild(document.createElement('div'));
  hand.style.cssText = 'position: absolute; cursor: grabbing';
  let pressed: PointerEvent | null = null;
  let isCarrying = false;
  let holding: ReturnType<typeof setTimeout> | undefined;

  const pickUp = ({ clientX, clientY, pointerId }: PointerEvent) => {
    isCarrying = engine.pickUp(clientX, clientY);
    // Also outside the window, and whatever becomes of the row.
    if (isCarrying) hand.setPointerCapture?.(pointerId);
    else pressed = null;
  };
  const end = (isWanted: boolean) => {
    clearTimeout(holding);
    pressed = null;
    isCarrying = false;
    engine.drop(isWanted);
  };
  const listeners: Partial<Record<keyof HTMLElementEventMap, (event: PointerEvent) => void>> = {
    pointerdown(event) {
      // A second finger gives up.
      if (pressed && !event.isPrimary) end(false);
      if (!event.isPrimary || event.button !== 0) return;
      pressed = event;
      engine.press(event.clientX, event.clientY);
      if (event.pointerType !== 'mouse') holding = setTimeout(() => pickUp(event), HOLD_MS);
    },
    pointermove(event) {
      if (event.pointerId !== pressed?.pointerId) return;
      if (isCarrying) {
        place.follow(event.clientX, event.clientY);
        engine.moveTo(event.clientX, event.clientY);
        return;
      }
      const way = Math.hypot(event.clientX - pressed.clientX, event.clientY - pressed.clientY);
      if (event.pointerType !== 'mouse') {
        if (way > MOST_WHILE_HOLDING) end(false);
      } else if (!event.buttons) end(false);
      else if (way >= LEAST_PULL) pickUp(event);
    },
    pointerup: (event) => event.pointerId === pressed?.pointerId && end(isCarrying),
    pointercancel: (event) => event.pointerId === pressed?.pointerId && end(false),
    lostpointercapture: (event) => event.target === hand && isCarrying && end(false),
  };
  const all = Object.entries(listeners) as [string, EventListener][];
  for (const [name, listener] of all) area.addEventListener(name, listener);
  return () => {
    clearTimeout(holding);
    hand.remove();
    for (const [name, listener] of all) area.removeEventListener(name, listener);
  };
}

const HELD_STILL = { userSelect: 'none', touchAction: 'manipulation' } as ViewStyle;

export function CarryingArea({ engine, place, isDisabled, style, children }: CarryingAreaProps<Place>) {
  const area = useRef<View>(null);
  useEffect(() => {
    const element = area.current as unknown as HTMLElement | null;
    return isDisabled || !element ? undefined : followPointers(element, engine, place);
  }, [engine, place, isDisabled]);
  useNoOwnDragging(area);
  return (
    <View ref={area} style={[style, !isDisabled && HELD_STILL]}>
      {children}
    </View>
  );
}

const LAYER = { position: 'absolute', left: 0, top: 0, userSelect: 'none', willChange: 'translate' } as ViewStyle;

export function GhostView({ place, style, children }: GhostViewProps<Place>) {
  return (
    <PlainView {...{ ref: place.hold }} style={LAYER}>
      <PlainView style={style}>{children}</PlainView>
    </PlainView>
  );
}
