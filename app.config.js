const { expo } = require('./app.json');

// The phone preview is served beside the web app, under an address of its own.
module.exports = { ...expo, experiments: { baseUrl: process.env.NORIM_PREVIEW === '1' ? '/phone' : '' } };
