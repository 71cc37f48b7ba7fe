// What designers send of a configuration is merged with the rest, so its frame has to be whole.

const page = {
  type: 'object',
  required: ['class', 'object'],
  properties: { object: { type: 'object', required: ['route'] } },
};
const pages = { type: 'array', items: page };

/** The schema of the changes that a commit holds. */
export const sentChanges = {
  type: 'object',
  properties: { pages, deletedRoutes: { type: 'array' } },
};

/** The schema of a whole configuration. */
export const sentConfiguration = {
  type: 'object',
  required: ['globalConfig', 'pages'],
  properties: { globalConfig: { type: 'object' }, pages },
};
