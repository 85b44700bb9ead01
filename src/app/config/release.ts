/** Of the client and of the school server. With each release it is raised: open pages of an older one are told to update. */
export const release = { version: '2.15.185', build: '20261005.5', androidVersionCode: '280' };
