/** What people choose from: one for each country, so that many come often. Stored as they stand. */
export const dateFormats: readonly string[] = `
yyyy-MM-DD|DD/MM/yyyy|DD/MM/yyyy|D/MM/yyyy|DD.MM.yyyy|D/MM/yyyy|D/MM/yyyy|yyyy-M-D|DD/MM/yyyy|yyyy-MM-DD|
D.M.yyyy|DD-MM-yyyy|DD/MM/yyyy|yyyy-MM-DD|DD/MM/yyyy|DD.MM.yyyy|DD.MM.yyyy|DD.MM.yyyy|DD-MM-yyyy|yyyy-M-D|
D/MM/yyyy|DD/MM/yyyy|DD/MM/yyyy|D.M.yyyy|DD.MM.yyyy|DD-MM-yyyy|MM/DD/yyyy|DD/MM/yyyy|DD/MM/yyyy|DD/MM/yyyy|
D/MM/yyyy|DD/MM/yyyy|D.MM.yyyy|D.M.yyyy|DD/MM/yyyy|DD/MM/yyyy|D/M/yyyy|D/MM/yyyy|MM-DD-yyyy|DD.MM.yyyy.|
yyyy.MM.DD.|DD/MM/yyyy|D/M/yyyy|DD/MM/yyyy|DD/MM/yyyy|DD/MM/yyyy|D.M.yyyy|DD/MM/yyyy|DD/MM/yyyy|DD/MM/yyyy|
yyyy/MM/DD|yyyy.MM.DD|yyyy. M. D|DD/MM/yyyy|DD/MM/yyyy|DD/MM/yyyy|yyyy.M.D|DD/MM/yyyy|DD.MM.yyyy|yyyy.D.M|
DD/MM/yyyy|D/MM/yyyy|D.M.yyyy|DD/MM/yyyy|DD/MM/yyyy|D.M.yyyy.|DD/MM/yyyy|MM-DD-yyyy|D-M-yyyy|DD.MM.yyyy|
DD.MM.yyyy|D/MM/yyyy|DD/MM/yyyy|MM/DD/yyyy|DD/MM/yyyy|M/D/yyyy|DD.MM.yyyy|MM-DD-yyyy|DD-MM-yyyy|DD/MM/yyyy|
DD/MM/yyyy|DD.MM.yyyy|DD.MM.yyyy|DD/MM/yyyy|D.M.yyyy.|DD/MM/yyyy|DD/MM/yyyy|M/D/yyyy|MM-DD-yyyy|D.M.yyyy.|
D.M.yyyy|D.M.yyyy|yyyy-MM-DD|DD/MM/yyyy|DD/MM/yyyy|DD.MM.yyyy|yyyy/M/D|DD.MM.yyyy|DD/MM/yyyy|M/D/yyyy|M/D/yyyy|
DD/MM/yyyy|DD/MM/yyyy|DD/MM/yyyy|yyyy/MM/DD`
  .replace(/\n/g, '')
  .split('|');
