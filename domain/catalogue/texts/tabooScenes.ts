/**
 * Scenes for adults, one a line:
 *
 *     id | the scene | title, where the scene's first sentence does not serve as one
 */
export const tabooScenes = `
tabu-G2-01 |
tabu-G2-02 |
tabu-G2-03 |
tabu-G2-04 |
tabu-G2-05 |
tabu-G2-06 |
tabu-G2-07 |
tabu-G2-08 |
tabu-G2-09 |
tabu-G2-10 |
tabu-G2-11 |
tabu-G2-12 |
tabu-G2-13 |
tabu-G2-14 |
tabu-G2-15 |
tabu-G2-16 |
tabu-G2-17 |
tabu-G2-18 |
tabu-G2-19 |
tabu-G2-20 |
tabu-G2-22 |
tabu-G2-23 |
tabu-G2-24 |
tabu-G2-25 |
tabu-G2-26 |
tabu-G2-27 |
tabu-G2-28 |
tabu-G2-29 |
tabu-G2-30 |
tabu-G2-31 |
tabu-G2-32 |
tabu-G2-33 |
tabu-G2-34 |
tabu-G2-35 |
tabu-G2-36 |
tabu-G2-37 |
tabu-G2-38 |
tabu-G2-39 |
tabu-G2-40 |
tabu-G2-41 |
tabu-G2-42 |
tabu-G2-43 |
tabu-G2-44 |
tabu-G2-45 |
tabu-G2-46 |
tabu-G2-47 |
tabu-G2-48 |
tabu-G2-49 |
tabu-G2-50 |
tabu-G2-51 |
tabu-G2-52 |
`;
