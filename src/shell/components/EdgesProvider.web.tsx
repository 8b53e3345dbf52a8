/** Browsers show the page in what they leave free. */
export { Fragment as EdgesProvider } from 'react';
