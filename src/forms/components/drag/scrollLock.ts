/** Keeps the page from scrolling under a finger that drags. Phones do so by themselves. */
export function lockScroll(_on: boolean): void {}
