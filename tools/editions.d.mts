/**
 * Types for the edition names and their check.
 */
export declare const editions: string[]
export declare function editionFault(name: string): string | false
