/** For the one heading that names the whole page: screen readers begin there. */
export const pageTitle = { role: 'heading', 'aria-level': 1 } as const;
