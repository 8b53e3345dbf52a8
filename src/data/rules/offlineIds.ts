/** Made on this device while it was offline. The backend may have taken it over since, under an id of its own. */
export const isOfflineId = (id: unknown): id is string => typeof id === 'string' && id.includes('OFFLINE');

const namingFields = new Set(['id', 'goalId', 'routineId', 'taskId']);

/**
 * Puts real ids in place of offline ones, at any depth and in keys such as "{habit}_{day}". What holds none stays the
 * same object, so lists redraw only what changed.
 */
export function withRealIds<T>(value: T, ids: Record<string, string>): T {
  if (!value || typeof value !== 'object') return value;
  if (Array.isArray(value)) {
    const items = value.map((item) => withRealIds(item, ids));
    return items.some((item, at) => item !== value[at]) ? (items as T) : value;
  }
  const fields = Object.entries(value);
  const changed = fields.map(([key, field]): [string, unknown] => [
    isOfflineId(key) ? realKey(key, ids) : key,
    namingFields.has(key) && isOfflineId(field) ? (ids[field] ?? field) : withRealIds(field, ids),
  ]);
  const isSame = changed.every(([key, field], at) => key === fields[at]?.[0] && field === fields[at]?.[1]);
  return isSame ? value : (Object.fromEntries(changed) as T);
}

function realKey(key: string, ids: Record<string, string>): string {
  const offlineId = Object.keys(ids).find((id) => key === id || key.startsWith(`${id}_`));
  return offlineId ? ids[offlineId] + key.slice(offlineId.length) : key;
}
