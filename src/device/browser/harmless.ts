const PAGE_OR_SCRIPT = /html|xml|script/;

/** A page or drawing that somebody sent must not run at the app's own address: opened, it shows as text. */
export const harmless = (file: Blob): Blob =>
  PAGE_OR_SCRIPT.test(file.type) ? new Blob([file], { type: 'text/plain' }) : file;
