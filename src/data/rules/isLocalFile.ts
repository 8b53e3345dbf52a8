/** Whether a file is still on this device only. */
export const isLocalFile = (uri: unknown): uri is string => typeof uri === 'string' && uri.includes('file:/');
