/** A failure that the caller is told as JSON, with the code that clients look for. */
export class RequestFailure extends Error {
  readonly statusCode: number;
  readonly errorCode: string;

  constructor(statusCode: number, errorCode: string, message: string) {
    super(message);
    this.statusCode = statusCode;
    this.errorCode = errorCode;
  }
}

export function notFound(message: string): RequestFailure {
  return new RequestFailure(404, 'NotFoundException', message);
}

/** Two things can't both be, such as two projects of one code. */
export function conflict(message: string): RequestFailure {
  return new RequestFailure(409, 'ConflictException', message);
}
