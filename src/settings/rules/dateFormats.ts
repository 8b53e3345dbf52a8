/** What people choose from, as countries write dates. Stored as they stand. */
export const dateFormats = [
  ...['DD/MM/yyyy', 'D/MM/yyyy', 'D/M/yyyy', 'DD.MM.yyyy', 'D.MM.yyyy', 'D.M.yyyy', 'DD.MM.yyyy.', 'D.M.yyyy.'],
  ...['DD-MM-yyyy', 'D-M-yyyy'],
  ...['MM/DD/yyyy', 'M/D/yyyy', 'MM-DD-yyyy'],
  ...['yyyy-MM-DD', 'yyyy-M-D', 'yyyy/MM/DD', 'yyyy/M/D'],
  ...['yyyy.MM.DD', 'yyyy.M.D', 'yyyy.MM.DD.', 'yyyy. M. D', 'yyyy.D.M'],
];
