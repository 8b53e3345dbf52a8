import { askBeforeClosing } from '../models/askBeforeClosing';
import { useBrowserBack } from './useBrowserBack';
import { useLossWarning } from './useLossWarning';

/**
 * The way out of a form that saves nothing: it asks first if words would be lost, as do reloading, links and the
 * browser's back button.
 */
export function useClosing(hasUnsavedWords: boolean, close?: () => void): () => void {
  useLossWarning(() => hasUnsavedWords);
  const ask = () => askBeforeClosing(hasUnsavedWords, () => close?.());
  useBrowserBack(() => {
    ask();
    return true;
  }, hasUnsavedWords);
  return ask;
}
