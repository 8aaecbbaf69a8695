/**
 * Types the conversion of SVG shapes and the writing of resources.
 */
export declare function vectorPaths(svg: string): string[]
export declare function writeLook(edition: string): Promise<void>
